// How much rock shows through the snow at a point, from slope and curvature. The ground itself is
// drawn as snow: this keeps stars, lamps and ice off rock and ridges.
import { clampv, smooth } from '../../commun/calcul';
import { CORE_P, TERRAIN_G_DEFAUT } from '../../terrain/dessin/maillage-terrain';

/** Slope in degrees where rock begins to show, and where all is rock. */
export const ROCK_S0 = 22;
export const ROCK_S1 = 36;
/** How much a ridge, swept by the wind, or a hollow full of snow changes the share. */
export const ROCK_CURV = 0.55;
/**
 * Cell of the terrain mesh in metres, and step of both measures: with a finer one the curvature
 * would be smaller and its limits lose their meaning.
 */
export const ROCK_PAS_M = 5000 / (TERRAIN_G_DEFAUT * CORE_P);

type Sol = (u: number, v: number) => number;

/** Share of rock, 0 to 1: `rr` is 1 at the slopes' feet, `st` the cosine of the slope. */
export function rocheAt(rr: number, st: number, lap: number): number {
  if (rr > 1.02) return 0;
  const pente = Math.acos(clampv(st, -1, 1)) * 57.29577951;
  const convexe = clampv(lap / 0.6, -1, 1);
  return Math.min(1, smooth(ROCK_S0, ROCK_S1, pente) * (1 + ROCK_CURV * convexe));
}

/** Metres by which a point stands above the mean of its neighbours. */
export function lapAt(H: Sol, u: number, v: number, wm: number): number {
  const e = ROCK_PAS_M / wm;
  return H(u, v) - (H(u - e, v) + H(u + e, v) + H(u, v - e) + H(u, v + e)) / 4;
}

/** Cosine of the slope. */
export function pentePlateAt(H: Sol, u: number, v: number, wm: number): number {
  const e = ROCK_PAS_M / wm;
  const gx = (H(u + e, v) - H(u - e, v)) / (2 * ROCK_PAS_M);
  const gz = (H(u, v + e) - H(u, v - e)) / (2 * ROCK_PAS_M);
  return 1 / Math.hypot(1, gx, gz);
}
