// The piste map, `pistes.png`: for every point of the play square, how groomed the snow looks, how far
// the piste's axis is and which way it runs. Its bytes are numbers that mean nothing when blended, so
// the graphics card turns them once into numbers that it may blend: the snow needs one look-up then.
import {
  HalfFloatType,
  ImageBitmapLoader,
  LinearFilter,
  NearestFilter,
  Texture,
  WebGLRenderTarget,
} from 'three';
import { muet } from '../../commun/muet';
import { etatVue } from '../../etat/etat-vue';
import { recopie } from '../../terrain/pistes/bord-piste-visible';

const PISTES_PNG = './assets/img/Relief/pistes.png';
const COTE = 2048;

/** Groomed share, metres beside the axis, cosine and sine of its heading. */
const LU = `vec4(
    q.r,
    ((q.g * 65280.0 + q.b * 255.0) / 65535.0 * 2.0 - 1.0) * 96.0,
    cos((q.a * 255.0 - 1.0) / 254.0 * 6.28318531),
    sin((q.a * 255.0 - 1.0) / 254.0 * 6.28318531))`;

/** On the author's machine a map that was just redrawn must not come from the cache. */
function adresse(): string {
  const locale = ['localhost', '127.0.0.1'].includes(globalThis.location?.hostname);
  return locale ? `${PISTES_PNG}?v=${Date.now()}` : PISTES_PNG;
}

async function peint(cible: WebGLRenderTarget): Promise<void> {
  const octets = new Texture();
  octets.magFilter = octets.minFilter = NearestFilter;
  octets.generateMipmaps = false;
  octets.flipY = false;
  octets.image = await new ImageBitmapLoader()
    .setOptions({ premultiplyAlpha: 'none', colorSpaceConversion: 'none' })
    .loadAsync(adresse());
  octets.needsUpdate = true;
  recopie(etatVue.renderer!, octets, cible, LU);
  octets.dispose();
}

let carte: Texture | null = null;

/**
 * The game's one piste map. `userData.pret` settles once it can be read; until then, and without the
 * file, it is 0: powder everywhere.
 */
export function _pisteCharge(): Texture {
  if (carte) return carte;
  const cible = new WebGLRenderTarget(COTE, COTE, {
    type: HalfFloatType,
    magFilter: LinearFilter,
    minFilter: LinearFilter,
    depthBuffer: false,
  });
  carte = cible.texture;
  const pret = peint(cible);
  pret.catch((e) => muet(e, 'pistes-texture:chargement'));
  carte.userData.pret = pret;
  return carte;
}
