// Sparks when runners strike stone.
import type { Object3D } from 'three';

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

export function creeEtincellesPatin(_scene: Object3D) {
  return {
    frappe(_choc: ChocPatin): void {},
    maj(_dt = 1 / 60): void {},
  };
}
