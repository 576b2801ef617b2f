// Draws the piste map that the snow reads: how groomed, how far from the axis, which way.
import { clampv } from '../commun/calcul';
import { worldMeters } from '../commun/coordonnees';
import { bordLocal, largSeg, type PointPiste, type TracePiste } from '../terrain/pistes/pistes';

const N = 2048;
const PIXEL = worldMeters / N;
/** Greatest distance that the map can hold, in metres. */
const PORTEE = 96;

type Quatre<T> = readonly [T, T, T, T];

function spline([a, b, c, d]: Quatre<number>, t: number): number {
  return b + 0.5 * t * (c - a + t * (2 * a - 5 * b + 4 * c - d + t * (3 * (b - c) + d - a)));
}

/** The trace with three points more on each leg, laid on a smooth curve. */
function assouplit(trace: TracePiste): TracePiste {
  const p = (k: number): PointPiste => trace[clampv(k, 0, trace.length - 1)];
  const points: TracePiste = [];
  for (let k = 0; k < trace.length - 1; k++) {
    const q = [p(k - 1), p(k), p(k + 1), p(k + 2)] as const;
    for (let i = 0; i < 4; i++) {
      const axe = (n: 0 | 1): number => spline([q[0][n], q[1][n], q[2][n], q[3][n]], i / 4);
      points.push([axe(0), axe(1), largSeg(q[1], q[2], i / 4)]);
    }
  }
  points.push(p(trace.length - 1));
  return points;
}

/** Heading of the curve at point k, from +x toward +z. */
function cap(points: TracePiste, k: number): number {
  const a = points[Math.max(0, k - 1)];
  const b = points[Math.min(points.length - 1, k + 1)];
  return Math.atan2(b[1] - a[1], b[0] - a[0]);
}

const TOUR = 2 * Math.PI;

/** From heading a toward b by share t, the short way round, within 0 and a full turn. */
function capEntre(a: number, b: number, t: number): number {
  const ecart = ((((b - a) % TOUR) + 1.5 * TOUR) % TOUR) - TOUR / 2;
  return (((a + ecart * t) % TOUR) + TOUR) % TOUR;
}

/** RGBA bytes of the map, first row at the smallest z. */
export function dessineCarte(pistes: readonly TracePiste[]): { n: number; px: Uint8Array } {
  const px = new Uint8Array(4 * N * N);
  for (let k = 3; k < px.length; k += 4) px[k] = 1;
  // Metres outside the groomed edge: where pistes meet, a pixel belongs to the one it is deeper in.
  const dehors = new Float32Array(N * N).fill(Infinity);
  for (const trace of pistes) {
    const points = assouplit(trace);
    for (let k = 1; k < points.length; k++) {
      dessineSegment(px, dehors, points[k - 1], points[k], cap(points, k - 1), cap(points, k));
    }
  }
  return { n: N, px };
}

function dessineSegment(
  px: Uint8Array,
  dehors: Float32Array,
  a: PointPiste,
  b: PointPiste,
  capA: number,
  capB: number,
): void {
  const dx = b[0] - a[0];
  const dz = b[1] - a[1];
  const l = Math.hypot(dx, dz);
  if (!l) return;
  // Distance and heading go on beside the band, for pixels that are blended with it.
  const large = Math.max(largSeg(a, b, 0), largSeg(a, b, 1));
  const marge = large / 2 + bordLocal(large) + 3 * PIXEL;
  const premier = (c: number, d: number): number =>
    Math.max(0, Math.floor((Math.min(c, d) - marge) / PIXEL + N / 2));
  const dernier = (c: number, d: number): number =>
    Math.min(N - 1, Math.ceil((Math.max(c, d) + marge) / PIXEL + N / 2));
  for (let j = premier(a[1], b[1]); j <= dernier(a[1], b[1]); j++) {
    for (let i = premier(a[0], b[0]); i <= dernier(a[0], b[0]); i++) {
      const x = (i + 0.5 - N / 2) * PIXEL - a[0];
      const z = (j + 0.5 - N / 2) * PIXEL - a[1];
      const t = clampv((x * dx + z * dz) / (l * l), 0, 1);
      const d = Math.hypot(x - dx * t, z - dz * t);
      const w = largSeg(a, b, t);
      const e = bordLocal(w);
      const bord = d - w / 2;
      const k = j * N + i;
      if (bord >= dehors[k] || bord > e + 3 * PIXEL) continue;
      dehors[k] = bord;
      // Beyond the ends of a piste its grooves run on: the side alone counts.
      const cote = clampv((z * dx - x * dz) / l, -PORTEE, PORTEE);
      const code = Math.round(((cote / PORTEE + 1) / 2) * 65535);
      px[4 * k] = Math.round(255 * clampv(1 - bord / e, 0, 1));
      px[4 * k + 1] = code >> 8;
      px[4 * k + 2] = code & 255;
      px[4 * k + 3] = 1 + Math.round((capEntre(capA, capB, t) / TOUR) * 254);
    }
  }
}
