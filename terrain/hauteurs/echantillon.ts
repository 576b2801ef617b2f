// Reads grids between their samples. What the sled rides on is read by the bicubic way: the bilinear
// one breaks the slope at every sample, and the sled feels each break as a jolt.
import { clampv, lerpv } from '../../commun/calcul';

/** Value of the n × n grid `d` at column x, row y: for what only light and haze follow. */
export function bilineaire(d: ArrayLike<number>, n: number, x: number, y: number): number {
  const px = clampv(x, 0, n - 1.001);
  const py = clampv(y, 0, n - 1.001);
  const i = Math.floor(px);
  const j = Math.floor(py);
  const o = j * n + i;
  const haut = lerpv(d[o], d[o + 1], px - i);
  const bas = lerpv(d[o + n], d[o + n + 1], px - i);
  return lerpv(haut, bas, py - j);
}

export function catmullRom(p0: number, p1: number, p2: number, p3: number, t: number): number {
  return (
    p1 + 0.5 * t * (p2 - p0 + t * (2 * p0 - 5 * p1 + 4 * p2 - p3 + t * (3 * (p1 - p2) + p3 - p0)))
  );
}

/** Value of the n × n grid `d` (rows one after another) at column x, row y, in samples. */
export function bicubique(d: ArrayLike<number>, n: number, x: number, y: number): number {
  const fin = n - 1.001;
  const px = x < 0 ? 0 : x > fin ? fin : x;
  const py = y < 0 ? 0 : y > fin ? fin : y;
  const x1 = Math.floor(px);
  const y1 = Math.floor(py);
  const fx = px - x1;
  const fy = py - y1;
  const x0 = x1 > 0 ? x1 - 1 : 0;
  const x2 = x1 + 1 < n ? x1 + 1 : n - 1;
  const x3 = x1 + 2 < n ? x1 + 2 : n - 1;
  const r0 = (y1 > 0 ? y1 - 1 : 0) * n;
  const r1 = y1 * n;
  const r2 = (y1 + 1 < n ? y1 + 1 : n - 1) * n;
  const r3 = (y1 + 2 < n ? y1 + 2 : n - 1) * n;
  return catmullRom(
    catmullRom(d[r0 + x0], d[r0 + x1], d[r0 + x2], d[r0 + x3], fx),
    catmullRom(d[r1 + x0], d[r1 + x1], d[r1 + x2], d[r1 + x3], fx),
    catmullRom(d[r2 + x0], d[r2 + x1], d[r2 + x2], d[r2 + x3], fx),
    catmullRom(d[r3 + x0], d[r3 + x1], d[r3 + x2], d[r3 + x3], fx),
    fy,
  );
}
