// The piste map, `pistes.png`: for every point of the play square, how groomed the snow looks,
// how far the piste's axis is and which way it runs. Its bytes are numbers, not colours.
import { ImageBitmapLoader, NearestFilter, Texture } from 'three';
import { muet } from '../../commun/muet';

const PISTES_PNG = './assets/img/Relief/pistes.png';

/** On the author's machine a map that was just redrawn must not come from the cache. */
function adresse(): string {
  const locale = ['localhost', '127.0.0.1'].includes(globalThis.location?.hostname);
  return locale ? `${PISTES_PNG}?v=${Date.now()}` : PISTES_PNG;
}

/**
 * Starts loading the map. `userData.pret` settles with the image; until then, and without the
 * file, the texture reads 0: powder everywhere.
 */
export function creeTexturePistes(): Texture {
  const texture = new Texture();
  // Filtering would blend the two bytes of a distance separately, and opposite headings to none.
  texture.magFilter = texture.minFilter = NearestFilter;
  texture.generateMipmaps = false;
  texture.flipY = false;
  const pret = new ImageBitmapLoader()
    .setOptions({ premultiplyAlpha: 'none', colorSpaceConversion: 'none' })
    .loadAsync(adresse())
    .then((image) => {
      texture.image = image;
      texture.needsUpdate = true;
    });
  pret.catch((e) => muet(e, 'pistes-texture:chargement'));
  texture.userData.pret = pret;
  return texture;
}

let carte: Texture | null = null;

/** The game's one piste map. */
export function _pisteCharge(): Texture {
  carte ??= creeTexturePistes();
  return carte;
}
