// Model of a net.
import type { Object3D } from 'three';

/** Height of a net in metres. */
export const FILET_HAUTEUR = 1.65;

/** One section of net, long along +x; null while there is none. */
export function construireFilet(_hauteur = FILET_HAUTEUR): Object3D | null {
  return null;
}
