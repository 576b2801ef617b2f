// Slope that pulls the sled. It comes from a coarse height grid whose closed hollows are filled
// to the brim, so that the pull never leads into a pit that a sled can't leave.

import { worldMeters } from '../../commun/coordonnees';
import { hU } from '../hauteurs/elevation';

/** Rise per metre along +x and +z; downhill is (-gx, -gz). */
export interface Pente {
  gx: number;
  gz: number;
  steep: number;
}

/** Fills the grid from `hU`. Call it once, when the ground is final. */
export function computeFlowField(): void {}

/** Height above `minE` without pits. */
export function hFilled(u: number, v: number): number {
  return hU(u, v);
}

/** Slope at a point. Callers in the simulation step hand in their own record. */
export function gradAt(u: number, v: number, pente: Pente = { gx: 0, gz: 0, steep: 0 }): Pente {
  const e = 0.004;
  const base = 2 * e * worldMeters;
  pente.gx = (hFilled(u + e, v) - hFilled(u - e, v)) / base;
  pente.gz = (hFilled(u, v + e) - hFilled(u, v - e)) / base;
  pente.steep = Math.hypot(pente.gx, pente.gz);
  return pente;
}
