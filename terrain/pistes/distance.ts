// How far a point lies from the ways over the mountain.

import { clampv, lerpv } from '../../commun/calcul';
import type { PointPiste } from './pistes';

const CASE_M = 64;

/** Straight piece of a way: its ends, and half its width at each. */
type Piece = [ax: number, az: number, bx: number, bz: number, demiA: number, demiB: number];

/**
 * Answers how many metres a point lies outside the edge of the nearest way, below 0 on it, and
 * `portee` where none is nearer.
 */
export function distanceAuxTraces(
  traces: readonly (readonly PointPiste[])[],
  portee: number,
): (x: number, z: number) => number {
  const cases = new Map<number, Piece[]>();
  const cle = (i: number, k: number): number => (i + 512) * 1024 + k + 512;
  for (const trace of traces) {
    for (let p = 1; p < trace.length; p++) {
      const [ax, az, w = 0] = trace[p - 1];
      const [bx, bz, wb = 0] = trace[p];
      const m = portee + Math.max(w, wb) / 2;
      for (let i = bas(ax, bx, m); i <= haut(ax, bx, m); i++) {
        for (let k = bas(az, bz, m); k <= haut(az, bz, m); k++) {
          const pieces = cases.get(cle(i, k)) ?? [];
          cases.set(cle(i, k), pieces);
          pieces.push([ax, az, bx, bz, w / 2, wb / 2]);
        }
      }
    }
  }
  return (x, z) => {
    let d = portee;
    const pieces = cases.get(cle(Math.floor(x / CASE_M), Math.floor(z / CASE_M)));
    for (const [ax, az, bx, bz, demiA, demiB] of pieces ?? []) {
      const dx = bx - ax;
      const dz = bz - az;
      const t = ((x - ax) * dx + (z - az) * dz) / (dx * dx + dz * dz || 1);
      const s = clampv(t, 0, 1);
      const demi = lerpv(demiA, demiB, s);
      d = Math.min(d, Math.hypot(x - ax - dx * s, z - az - dz * s) - demi);
    }
    return d;
  };
}

function bas(a: number, b: number, m: number): number {
  return Math.floor((Math.min(a, b) - m) / CASE_M);
}

function haut(a: number, b: number, m: number): number {
  return Math.floor((Math.max(a, b) + m) / CASE_M);
}
