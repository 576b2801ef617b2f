// Landings behind kickers and ramps. Their deck is steep, to leave time for a full turn in the air, so
// a sled falls on an even slope as on a floor: snow is heaped up under its flight instead.
import { smooth } from '../commun/calcul';
import { lisFichierJson } from './contenu';
import type { Sol } from './sauts';

/** What the landings are made for: written by `maisons.ts`. */
export const TREMPLINS = '.cache/tremplins.json';

/** Metres from the summit, and heading of the ride. */
export type Tremplin = readonly [x: number, z: number, cap: number];

/** Height over the snow at the foot of the kicker: constant, per metre behind it, per metre squared. */
const HAUT = 0.5;
const MONTE = 0.1;
const TOMBE = 0.0049;
/** Least fall of its top, metres per metre: whoever rides over it without a flight stays on the snow. */
const CHUTE = 0.04;
/** Metres behind a kicker over which the heap rises, and over which it fades. */
const PIED_M = [5, 19] as const;
const FIN_M = [75, 105] as const;
/** Metres beside the flight over which it fades. */
const BORD_M = [6, 16] as const;

/** Metres behind a kicker and beside its flight. */
function repere([x0, z0, cap]: Tremplin, x: number, z: number): { long: number; bord: number } {
  const [dx, dz] = [Math.sin(cap), Math.cos(cap)];
  return {
    long: (x - x0) * dx + (z - z0) * dz,
    bord: Math.abs((z - z0) * dx - (x - x0) * dz),
  };
}

function part(t: Tremplin, x: number, z: number): number {
  const { long, bord } = repere(t, x, z);
  if (long <= PIED_M[0] || long >= FIN_M[1] || bord >= BORD_M[1]) return 0;
  return smooth(...PIED_M, long) * (1 - smooth(...FIN_M, long)) * (1 - smooth(...BORD_M, bord));
}

export const lisTremplins = (): Tremplin[] => lisFichierJson(TREMPLINS) as Tremplin[];

/** Answers the ground with its landings at x, z, where it was h. */
export function creeReceptions(
  tremplins: readonly Tremplin[],
  sol: Sol,
): (h: number, x: number, z: number) => number {
  const pieds = tremplins.map(([x, z]) => sol(x, z));
  return (h, x, z) =>
    tremplins.reduce((y, t, i) => {
      const p = part(t, x, z);
      if (!p) return y;
      const { long } = repere(t, x, z);
      const sousLeVol = HAUT + MONTE * long - TOMBE * long * long;
      const neige = pieds[i] + Math.min(sousLeVol, -CHUTE * long);
      return y + Math.max(0, neige - y) * p;
    }, h);
}

/** Answers the share that landings leave to whoever else shapes the ground at x, z. */
export function horsReceptions(tremplins: readonly Tremplin[]): Sol {
  return (x, z) => tremplins.reduce((reste, t) => reste * (1 - part(t, x, z)), 1);
}

/** Answers whether a landing lies within `marge` metres of x, z. */
export function presReceptions(
  tremplins: readonly Tremplin[],
  marge: number,
): (x: number, z: number) => boolean {
  return (x, z) =>
    tremplins.some((t) => {
      const { long, bord } = repere(t, x, z);
      return long > PIED_M[0] - marge && long < FIN_M[1] + marge && bord < BORD_M[1] + marge;
    });
}

/** Metres before a kicker, behind it and beside its flight in which nothing solid may stand. */
const PLACE_M = [-30, 90] as const;
const PLACE_BORD_M = 9;

/** Answers whether what stands at x, z would be in the way of a flight. */
export function genentVols(tremplins: readonly Tremplin[]): (x: number, z: number) => boolean {
  return (x, z) =>
    tremplins.some((t) => {
      const { long, bord } = repere(t, x, z);
      return long > PLACE_M[0] && long < PLACE_M[1] && bord < PLACE_BORD_M;
    });
}
