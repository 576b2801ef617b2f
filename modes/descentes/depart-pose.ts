// Where a timed start puts the rider: the same distance before every line, so that all times
// of a table start alike.
import { enCarte } from '../../commun/coordonnees';

/** Metres before the line. Not 0: a gate counts only when it is crossed. */
export const DEPART_AMONT_M = 2;

export interface PoseDepart {
  x: number;
  z: number;
  u: number;
  v: number;
  /** Heading that looks along the run. */
  cap: number;
  /** Within 50 m of the map's border, or beyond. */
  horsCarte: boolean;
}

/** Heading whose forward vector is (dx, dz). */
export function capVers(dx: number, dz: number): number {
  return Math.atan2(dx, dz);
}

/** The place `amont` metres before `point` on a run that leaves in the unit direction `dir`. */
export function poseEnAmont(
  point: { x: number; z: number },
  dir: [number, number],
  amont = DEPART_AMONT_M,
): PoseDepart {
  const x = point.x - dir[0] * amont;
  const z = point.z - dir[1] * amont;
  const u = enCarte(x);
  const v = enCarte(z);
  const horsCarte = u <= 0.01 || u >= 0.99 || v <= 0.01 || v >= 0.99;
  return { x, z, u, v, cap: capVers(dir[0], dir[1]), horsCarte };
}
