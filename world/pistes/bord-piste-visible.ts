// Edge of a piste as the player sees it.

import { bordLocal } from './pistes';

/** A place on a piste's axis: position, unit direction and width there. */
export interface SectionPiste {
  x: number;
  z: number;
  tx: number;
  tz: number;
  w: number;
}

/** Distance from the axis at which the groomed look is half gone. */
export function demiVisible(w: number): number {
  return w / 2 + bordLocal(w) / 2;
}

/** Middle of the soft edge on one side (+1 or -1). */
export function bordPisteGeometrique(
  e: SectionPiste,
  cote: number,
): { x: number; z: number; d: number } {
  const d = demiVisible(e.w);
  return { x: e.x - e.tz * cote * d, z: e.z + e.tx * cote * d, d };
}
