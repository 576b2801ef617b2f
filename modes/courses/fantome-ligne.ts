// Reads a recorded run: where it was at a time, when at a place. Its points are x, z (metres from the
// summit) and t (seconds), again and again in one list.
import { clampv, lerpv } from '../../commun/calcul';
import { FANT_STRIDE as N } from '../progres/temps';

export interface PointLigne {
  x: number;
  z: number;
  /** Heading; it stays as it was where the line stands still. */
  cap: number;
}

/** Last point of the line that was reached by `t`. */
export function rangAuTemps(pts: readonly number[], t: number): number {
  let bas = 0;
  let haut = pts.length / N;
  while (haut - bas > 1) {
    const milieu = (bas + haut) >> 1;
    if (pts[milieu * N + 2] <= t) bas = milieu;
    else haut = milieu;
  }
  return bas;
}

/** Writes into `p` where the run was at `t`. */
export function placeAuTemps(pts: readonly number[], t: number, p: PointLigne): void {
  const i = rangAuTemps(pts, t) * N;
  p.x = pts[i];
  p.z = pts[i + 1];
  // At its end the sled looks along the last stretch.
  const j = i + N < pts.length ? i : i - N;
  const dx = pts[j + N] - pts[j];
  const dz = pts[j + N + 1] - pts[j + 1];
  if (Math.hypot(dx, dz) > 0.01) p.cap = Math.atan2(dx, dz);
  const duree = pts[j + N + 2] - pts[j + 2];
  if (j !== i || duree <= 0) return;
  const part = clampv((t - pts[i + 2]) / duree, 0, 1);
  p.x += dx * part;
  p.z += dz * part;
}

/** When the run first came as far as `rayon` metres from the summit; NaN when it never did. */
export function tempsAuRayon(pts: readonly number[], rayon: number): number {
  const r2 = rayon * rayon;
  for (let i = 0; i < pts.length; i += N) {
    if (pts[i] ** 2 + pts[i + 1] ** 2 < r2) continue;
    if (i === 0) return pts[2];
    const avant = Math.hypot(pts[i - N], pts[i - N + 1]);
    const ecart = Math.hypot(pts[i], pts[i + 1]) - avant;
    const part = ecart > 1e-6 ? (rayon - avant) / ecart : 0;
    return lerpv(pts[i - N + 2], pts[i + 2], part);
  }
  return Number.NaN;
}

const carre = (pts: readonly number[], k: number, x: number, z: number): number =>
  (pts[k * N] - x) ** 2 + (pts[k * N + 1] - z) ** 2;

/**
 * The point of the line nearest to x, z. It is looked for around the last answer, `depuis`, so that a
 * bend of the line close by doesn't catch a rider; farther than `loin` metres from there, everywhere.
 */
export function rangProche(
  pts: readonly number[],
  x: number,
  z: number,
  depuis: number,
  loin: number,
): number {
  const n = pts.length / N;
  let k = parmi(pts, x, z, Math.max(0, depuis - 30), Math.min(n - 1, depuis + 150));
  if (k < 0 || carre(pts, k, x, z) > loin * loin) k = parmi(pts, x, z, 0, n - 1);
  return k;
}

function parmi(pts: readonly number[], x: number, z: number, de: number, a: number): number {
  let choix = -1;
  let mieux = Number.POSITIVE_INFINITY;
  for (let k = de; k <= a; k++) {
    const d2 = carre(pts, k, x, z);
    if (d2 >= mieux) continue;
    mieux = d2;
    choix = k;
  }
  return choix;
}
