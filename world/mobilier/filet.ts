// Model of a net.
import type { Object3D } from 'three';

/** Height of a net in metres. */
export const FILET_HAUTEUR = 1.65;

export interface OptionsFilet {
  /** Metres. */
  hauteur?: number;
  /** The net casts and receives shadows. */
  ombres?: boolean;
}

/** One section of net, long along +x. Neutral: no net. */
export function construireFilet(_opt?: OptionsFilet): Object3D | null {
  return null;
}
