// Where the silhouette of an object falls on the ground, away from the moon. Points only, no
// scene: a painter of shadows calls it thousands of times.
import { clampv } from '../../commun/calcul';

type Matrice = ArrayLike<number>;
export type Point = [number, number, number];
export type PointSol = [number, number];

/** Transforms a point by a 4 x 4 matrix in column order. */
export function appliqueMat(m: Matrice, x: number, y: number, z: number, out: Point): Point {
  out[0] = m[0] * x + m[4] * y + m[8] * z + m[12];
  out[1] = m[1] * x + m[5] * y + m[9] * z + m[13];
  out[2] = m[2] * x + m[6] * y + m[10] * z + m[14];
  return out;
}

/** World corners of a local box. */
export function coinsBoite(m: Matrice, bmin: ArrayLike<number>, bmax: ArrayLike<number>): Point[] {
  const coins: Point[] = [];
  for (const x of [bmin[0], bmax[0]])
    for (const y of [bmin[1], bmax[1]])
      for (const z of [bmin[2], bmax[2]]) coins.push(appliqueMat(m, x, y, z, [0, 0, 0]));
  return coins;
}

/** Lowest height of some points; infinity when there are none. */
export function basMonde(pts: readonly Point[]): number {
  let bas = Infinity;
  for (const p of pts) if (p[1] < bas) bas = p[1];
  return bas;
}

/**
 * Slides each point away from the moon by what its height above `yBase` asks for, `kFin` metres
 * at most. `ax`, `az` point to the moon on the ground, `pente` is the tangent of its elevation.
 */
export function projetteAuSol(
  pts: readonly Point[],
  ax: number,
  az: number,
  pente: number,
  kFin: number,
  yBase: number,
): PointSol[] {
  const p = Math.max(0.05, pente);
  return pts.map(([x, y, z]) => {
    const d = clampv((y - yBase) / p, 0, kFin);
    return [x - ax * d, z - az * d];
  });
}

/** World points of a flat list of local vertices. */
export function sommetsMonde(m: Matrice, sil: ArrayLike<number>): Point[] {
  const pts: Point[] = [];
  for (let i = 0; i + 2 < sil.length; i += 3)
    pts.push(appliqueMat(m, sil[i], sil[i + 1], sil[i + 2], [0, 0, 0]));
  return pts;
}

/** Shadow outline of a silhouette; null with fewer than three vertices. */
export function silhouetteAuSol(
  m: Matrice,
  sil: ArrayLike<number>,
  ax: number,
  az: number,
  pente: number,
  kFin: number,
): PointSol[] | null {
  const pts = sommetsMonde(m, sil);
  // The lowest point in the world: a turned object may stand on another one than its model's.
  return pts.length < 3 ? null : projetteAuSol(pts, ax, az, pente, kFin, basMonde(pts));
}

/** The eight ground points of a box's shadow. */
export function boiteAuSol(
  m: Matrice,
  bmin: ArrayLike<number>,
  bmax: ArrayLike<number>,
  ax: number,
  az: number,
  pente: number,
  kFin: number,
): PointSol[] {
  const pts = coinsBoite(m, bmin, bmax);
  return projetteAuSol(pts, ax, az, pente, kFin, basMonde(pts));
}
