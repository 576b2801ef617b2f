// Models whose origin lies far from their mass. Recentred, they stand where they are placed, turn
// about themselves, and are hit where they are seen.
import { Box3, type Object3D, Vector3 } from 'three';

/**
 * Paths under `assets/models/custom/`. Adding a model moves every object already placed with it.
 */
export const RECENTER_XZ: readonly RegExp[] = [
  /^Grand-rocher\.glb$/i,
  /^Rochers\/rock-stylized-\d+\.glb$/i,
];

/** Recentres a freshly loaded model if it is on the list; its children move, never its root. */
export function recentreXZ(modele: Object3D, nom: string): boolean {
  if (!RECENTER_XZ.some((r) => r.test(nom))) return false;
  modele.updateMatrixWorld(true);
  const centre = new Box3().setFromObject(modele, true).getCenter(new Vector3());
  for (const enfant of modele.children) {
    enfant.position.x -= centre.x;
    enfant.position.z -= centre.z;
  }
  modele.updateMatrixWorld(true);
  return true;
}

/** Path under `custom/` of a model's address; none for other addresses. */
export function nomCustom(url: string): string | undefined {
  return /custom\/(.*)$/i.exec(url)?.[1];
}
