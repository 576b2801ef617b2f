// What moves throws its shadow live; the shadows of all that stands still are baked.
import type { Object3D } from 'three';
import { etatVue } from '../../etat/etat-vue';

/** Names of models, and of their parts, that move or come and go. */
const VIVANT =
  /rider|lugeur|sled|luge|ghost|fantome|jalon|croix|balise|oriflamme|fanion|guirlande|tronc|dameuse|manche|cerf|chien|renard|lapin|husky|biche|loup|aigle/i;

/** Does this object, or what it hangs under, never belong into baked shadows? */
export function estVivant(objet: Object3D, type = ''): boolean {
  if ('isSkinnedMesh' in objet || 'isPoints' in objet || 'isSprite' in objet) return true;
  for (let o: Object3D | null = objet; o; o = o.parent) {
    if (VIVANT.test(`${type}${o.name}${o.userData.type ?? ''}`)) return true;
  }
  return false;
}

/** Baked shadows speak for all that stands still. */
let cuites = false;

/**
 * Takes seeded trees and stones out of the live shadow map while baked shadows speak for them, or gives
 * them back. Houses stay: they keep the shade under their eaves.
 */
export function ombreStatiquesRetire(actif: boolean): void {
  cuites = actif;
  for (const o of etatVue.scene.children) if (o.userData.ombreCuite) o.castShadow = !actif;
}

/** This one throws a live shadow only while no baked one speaks for it, whenever it was built. */
export function ombreStatique(o: Object3D): void {
  o.userData.ombreCuite = true;
  o.castShadow = !cuites;
}
