// The sky of the day: a panorama with painted clouds on the vault. It is asked for when day first
// breaks, so that whoever rides by night never loads it; until it comes, and for good without it, the
// vault shows its own blue.
import { LinearFilter, RepeatWrapping, TextureLoader } from 'three';
import { etatJeu } from '../../etat/etat-jeu';
import { SOLEIL_JOUR } from './lumiere-nuit';
import { vouteU } from './voute-nuit';

export const reglages = { ENABLE_CIEL_PHOTO: true };

const CIEL_JOUR_IMG = './assets/img/Textures/ciel/DaySkyHDRI065B_4K_TONEMAPPED.jpg';

let _cielDemande = false;
let present = false;

const LARGE = 256;
const HAUT = 128;

/**
 * Heading of the sun in a panorama of 256 x 128 pixels (RGBA), in radians: the middle of its
 * brightest patch, which may lie across the left and right borders.
 */
export function azimutSoleil(pixels: ArrayLike<number>): number {
  const luma = (i: number): number =>
    0.299 * pixels[i] + 0.587 * pixels[i + 1] + 0.114 * pixels[i + 2];
  let max = 0;
  for (let i = 0; i < pixels.length; i += 4) max = Math.max(max, luma(i));
  let x = 0;
  let z = 0;
  for (let i = 0; i < pixels.length; i += 4) {
    if (luma(i) < max - 3) continue;
    const cap = ((((i / 4) % LARGE) + 0.5) / LARGE - 0.5) * 2 * Math.PI;
    x += Math.cos(cap);
    z += Math.sin(cap);
  }
  return Math.atan2(z, x);
}

function _cielMesureSoleil(img: CanvasImageSource): number {
  const toile = document.createElement('canvas');
  toile.width = LARGE;
  toile.height = HAUT;
  const trait = toile.getContext('2d', { willReadFrequently: true })!;
  trait.drawImage(img, 0, 0, LARGE, HAUT);
  return azimutSoleil(trait.getImageData(0, 0, LARGE, HAUT).data);
}

/** Turns the panorama until its sun stands where the light comes from. */
function _cielOriente(azimut: number): void {
  const cap = azimut - Math.atan2(SOLEIL_JOUR.z, SOLEIL_JOUR.x);
  vouteU.uPhotoCap.value = cap / (2 * Math.PI);
}

/** Loads the panorama, once; after a failure the next day tries again. */
export function cielDomeInit(): void {
  if (_cielDemande || !reglages.ENABLE_CIEL_PHOTO) return;
  _cielDemande = true;
  new TextureLoader().load(
    CIEL_JOUR_IMG,
    (texture) => {
      texture.wrapS = RepeatWrapping;
      // Coarser copies would draw a line where the borders of the picture meet.
      texture.generateMipmaps = false;
      texture.minFilter = LinearFilter;
      try {
        _cielOriente(_cielMesureSoleil(texture.image));
      } catch (e) {
        console.warn(`[ciel] azimut du soleil non mesuré : ${(e as Error).message}`);
      }
      vouteU.uPanorama.value = texture;
      present = true;
      cielPhotoMontre();
    },
    undefined,
    () => {
      _cielDemande = false;
      console.warn(`[ciel] panorama de jour introuvable (${CIEL_JOUR_IMG}) — le dégradé reste`);
    },
  );
}

/** Shows the panorama by day, once it is there. */
export function cielPhotoMontre(): void {
  const montre = present && etatJeu.ENABLE_MODE_JOUR && reglages.ENABLE_CIEL_PHOTO;
  vouteU.uPhoto.value = montre ? 1 : 0;
}
