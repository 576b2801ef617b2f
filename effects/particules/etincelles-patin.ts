// Sparks when runners strike stone.
import type { Object3D } from 'three';

/** Place in metres, direction of the ride, normal of the stone; `force` is 0 to 1. */
export interface ChocPatin {
  x: number;
  y: number;
  z: number;
  dx: number;
  dz: number;
  nx: number;
  nz: number;
  force: number;
}

/**
 * One pool of sparks: `frappe` throws some, `maj` moves them in each simulation step.
 * Neutral: no spark.
 */
export function creeEtincellesPatin(_scene: Object3D) {
  return {
    frappe(_choc: ChocPatin): void {},
    maj(_dt = 1 / 60): void {},
  };
}
