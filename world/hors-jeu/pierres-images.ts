// Boulders far away as pictures of one of them. Whole ones cost so little that players see no other.
import {
  Color,
  DataTexture,
  DirectionalLight,
  LinearFilter,
  LinearMipmapLinearFilter,
  Mesh,
  OrthographicCamera,
  Scene,
  SRGBColorSpace,
  type Texture,
} from 'three';
import { clampv } from '../../commun/calcul';
import { etatVue } from '../../etat/etat-vue';
import { hemiLight, moonDir, moonLight } from '../../render/ciel/lumiere-nuit';
import { creeCibleEcran } from '../../render/hors-jeu/cible-ecran';
import { matiereImage, type Piece, planImage } from '../decor/decor-formes';
import type { OptionsDecor } from '../decor/decor-instancie';
import { firBBTex } from '../decor/decor-lointain';
import { reglages as reglagesPaliers } from '../decor/decor-paliers';

/** Pixels of a side of the picture. */
const COTE = 192;

/** The picture, its bottom row first, and how much wider than high the boulder is. */
export interface ImagePierre {
  pixels: Uint8Array;
  cote: number;
  rapport: number;
}

let faite: ImagePierre | null = null;

/** The picture that stands for far boulders; null when there is none. */
export const imagePierre = (): ImagePierre | null => faite;

/** Draws the boulder from the side, lit as those that it stands for. */
function photographie(modele: readonly Piece[], haut: number, rapport: number): ImagePierre {
  const renderer = etatVue.renderer!;
  const scene = new Scene();
  const lune = new DirectionalLight(moonLight.color, moonLight.intensity);
  lune.position.copy(moonDir);
  scene.add(lune, hemiLight.clone());
  for (const { geo, mat } of modele) scene.add(new Mesh(geo, mat));
  const [demi, loin] = [(rapport * haut) / 2, 4 * Math.max(1, rapport) * haut];
  const camera = new OrthographicCamera(-demi, demi, haut / 2, -haut / 2, 0.01, 3 * loin);
  camera.position.set(0, haut / 2, loin);
  const cible = creeCibleEcran(COTE, COTE);
  const pixels = new Uint8Array(4 * COTE * COTE);
  const fond = renderer.getClearColor(new Color());
  const [avant, opacite] = [renderer.getRenderTarget(), renderer.getClearAlpha()];
  try {
    renderer.setClearColor(0, 0);
    renderer.setRenderTarget(cible);
    renderer.clear();
    renderer.render(scene, camera);
    renderer.readRenderTargetPixels(cible, 0, 0, COTE, COTE, pixels);
  } finally {
    renderer.setRenderTarget(avant);
    renderer.setClearColor(fond, opacite);
    cible.dispose();
  }
  return { pixels, cote: COTE, rapport };
}

function texture({ pixels, cote }: ImagePierre): Texture {
  const image = new DataTexture(pixels, cote, cote);
  image.colorSpace = SRGBColorSpace;
  image.magFilter = LinearFilter;
  image.minFilter = LinearMipmapLinearFilter;
  image.generateMipmaps = image.needsUpdate = true;
  return image;
}

/** How boulders are laid, then. */
export const PIERRES_EN_IMAGES: OptionsDecor = {
  portee: reglagesPaliers.DECOR_LOD_M,
  loin(modele, haut, large) {
    try {
      faite = photographie(modele, haut, clampv(large / haut, 0.4, 3));
    } catch (e) {
      // Firs among the stones are seen at once; missing stones wouldn't be.
      console.warn("[pierres lointaines] cuisson de l'imposteur impossible :", e);
    }
    const mat = matiereImage(faite ? texture(faite) : firBBTex());
    mat.color.setRGB(0.91, 0.93, 0.97);
    return { image: { geo: planImage(haut, haut * (faite?.rapport ?? 1)), mat } };
  },
};
