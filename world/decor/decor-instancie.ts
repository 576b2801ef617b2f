// Turns placements into drawn, solid decor: few draw calls, by map cells.
import type { Object3D } from 'three';
import type { placement } from './decor-semis';

export interface OptionsDecor {
  /** Ground that the items stand on; the drawn snow when absent. */
  hFn?: (u: number, v: number) => number;
  /** Depth in the snow of items that carry none, in metres. */
  sink?: number;
  noObstacle?: boolean;
  sansOmbre?: boolean;
}

/** Stands `placements` on the mountain as copies of the templates that `fabrique(0 … K − 1)` makes. */
export function buildInstancedDecor(
  _fabrique: (k: number) => Object3D | null,
  _K: number,
  _placements: placement[],
  _estArbre: boolean,
  _options: OptionsDecor = {},
): void {}
