// A net along a piste holds on its whole length, however fast the sled comes, and leaves it on the side
// from which it came.
import { lerpv } from '../../commun/calcul';
import { worldMeters } from '../../commun/coordonnees';
import type { ObstacleRecord, Touche } from './formes-chocs';

/** Metres between the cloth and the middle of a sled: half its length, so that no nose gets through. */
const ECART_M = 0.6;

const _touche = { u: 0, v: 0, rad: 0, filet: true, out: { u: 0, v: 0 }, n: { x: 0, z: 0 } };

/**
 * Does a move from u0, v0 to u, v end at this net, or behind it? `long` is the direction of its length.
 * The answer is overwritten by the next one: a sled leans on nets for seconds.
 */
export function contactFilet(
  { u: cu, v: cv, rad }: ObstacleRecord,
  long: { x: number; z: number },
  u0: number,
  v0: number,
  u: number,
  v: number,
): Touche | null {
  const x0 = (u0 - cu) * worldMeters;
  const z0 = (v0 - cv) * worldMeters;
  const x = (u - cu) * worldMeters;
  const z = (v - cv) * worldMeters;
  // Across the net, then along it.
  const p0 = z0 * long.x - x0 * long.z;
  const p = z * long.x - x * long.z;
  const cote = p0 < 0 ? -1 : 1;
  if (p * cote >= ECART_M) return null;
  const l = x * long.x + z * long.z;
  // Where it came through, or where it is. Beside the end of a row the way is free.
  const ou = p * cote < 0 ? lerpv(x0 * long.x + z0 * long.z, l, p0 / (p0 - p)) : l;
  if (Math.abs(ou) > rad) return null;
  const { out, n } = _touche;
  n.x = -long.z * cote;
  n.z = long.x * cote;
  _touche.u = cu;
  _touche.v = cv;
  _touche.rad = rad;
  out.u = cu + (l * long.x + ECART_M * n.x) / worldMeters;
  out.v = cv + (l * long.z + ECART_M * n.z) / worldMeters;
  return _touche;
}
