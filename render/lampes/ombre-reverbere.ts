// The rider's shadow under lamps and windows.
import type { Object3D } from 'three';

export interface PorteurOmbre {
  /** Off, lamps and windows throw no shadow of the rider. */
  actif: boolean;
  rider: Object3D;
  os: { bassin: Object3D | null; tete: Object3D | null };
  luge: Object3D | null;
}

/**
 * Each image, right before it is drawn: bones must stand as they will be seen.
 * Neutral: no shadow.
 */
export function ombreReverbereMaj(_etat: PorteurOmbre): void {}
