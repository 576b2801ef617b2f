// Walks the cells of a map grid that lie near piste traces.
import { clampv } from '../../commun/calcul';
import { largSeg, type TracePiste } from './pistes';

/**
 * Calls `voit` for each segment of each trace and every cell corner near it: index of the cell,
 * metres from the segment, width of the piste there. Cells within `portee` metres are all seen,
 * and some farther ones.
 */
export function balaieTraces(
  pistes: readonly TracePiste[],
  n: number,
  metres: number,
  portee: number,
  voit: (cellule: number, distance: number, largeur: number) => void,
): void {
  const ech = n / metres;
  const ray = Math.ceil(portee * ech) + 1;
  const debut = (a: number, b: number): number => Math.max(0, Math.trunc(Math.min(a, b) - ray));
  const fin = (a: number, b: number): number => Math.min(n - 1, Math.trunc(Math.max(a, b) + ray));
  for (const trace of pistes) {
    for (let k = 1; k < trace.length; k++) {
      const a = trace[k - 1];
      const b = trace[k];
      const ax = a[0] * ech + n / 2;
      const az = a[1] * ech + n / 2;
      const bx = b[0] * ech + n / 2;
      const bz = b[1] * ech + n / 2;
      const long = Math.hypot(bx - ax, bz - az) || 1;
      const dx = (bx - ax) / long;
      const dz = (bz - az) / long;
      for (let j = debut(az, bz); j <= fin(az, bz); j++) {
        for (let i = debut(ax, bx); i <= fin(ax, bx); i++) {
          const t = clampv((i - ax) * dx + (j - az) * dz, 0, long);
          const d = Math.hypot(i - ax - dx * t, j - az - dz * t) / ech;
          voit(j * n + i, d, largSeg(a, b, t / long));
        }
      }
    }
  }
}
