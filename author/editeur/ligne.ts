// Lays pieces of one length end to end between two points of the map.
import { worldMeters } from '../../commun/coordonnees';

export interface Point {
  u: number;
  v: number;
}

/** Places of the pieces, both ends included, and the heading that lays their length along the line. */
export function enLigne(a: Point, b: Point, pas: number): { places: Point[]; cap: number } {
  const du = b.u - a.u;
  const dv = b.v - a.v;
  const n = Math.max(1, Math.round((Math.hypot(du, dv) * worldMeters) / pas));
  const places = Array.from({ length: n + 1 }, (_, i) => ({
    u: a.u + (du * i) / n,
    v: a.v + (dv * i) / n,
  }));
  return { places, cap: -Math.atan2(dv, du) };
}

/** Metres that the ground falls from the middle of a piece to its lower end: so deep it must sit. */
export function chuteSous(
  sol: (u: number, v: number) => number,
  { u, v }: Point,
  cap: number,
  long: number,
): number {
  const demi = long / 2 / worldMeters;
  const [du, dv] = [Math.cos(cap) * demi, -Math.sin(cap) * demi];
  return Math.max(0, sol(u, v) - Math.min(sol(u + du, v + dv), sol(u - du, v - dv)));
}
