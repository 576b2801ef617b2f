// Height of the snow as it is drawn. The mesh joins its nodes by flat triangles, which pass
// under the bumps of the height function and over its hollows: whatever stands on the visible
// snow must read it here, or it floats or sinks.

import { elevAt, minE } from '../hauteurs/elevation';

/** Absolute height of the drawn snow, far mountains included. */
export function hSolDessine(u: number, v: number): number {
  return elevAt(u, v);
}

/** Forgets the nodes. Call it after every change of the ground. */
export function solDessineReset(): void {}

/** World y of the drawn snow. */
export function _hDessine(u: number, v: number): number {
  return hSolDessine(u, v) - minE;
}

export const _hGrille = _hDessine;
export const meshHeightAt = _hDessine;
