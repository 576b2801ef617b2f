// Which obstacles count as cleared, where they stand and what clearing them pays. Hits ask the
// same functions, so that no obstacle is both hit and cleared.
//
// Points `du`, `dv` are in metres from the middle of the obstacle, along world x and z.

import { clampv } from '../../commun/calcul';
import { enCarte } from '../../commun/coordonnees';
import type { ObstacleRecord } from '../chocs/formes-chocs';

/** A sled clears what it passes by at most this many ollies above the top. */
export const GAP_CLEARANCE_K = 3;
/** Obstacles jumped in one flight; one more, and it is a big air that clears nothing. */
export const GAP_MAX_OBSTACLES = 1;

/** A lying log: middle on the map, length and thickness in metres, direction in world x and z. */
export interface Tronc {
  u: number;
  v: number;
  L: number;
  ep: number;
  ca: number;
  sa: number;
}

export interface Boite {
  hx: number;
  hz: number;
  cx?: number;
  cz?: number;
}

/** What clearing needs to know of an obstacle, seeded or placed. */
export type Franchi = Pick<ObstacleRecord, 'h' | 'tree' | 'haie' | 'filet' | 'canon'> & {
  u: number;
  v: number;
  rad?: number;
  /** Family of its sound. */
  son?: string;
  type?: string;
  scale?: number;
  box?: Boite | null;
  rotY?: number;
  tronc?: object;
};

/** Metres above a top within which a passage is a clearing; `hOllie` is the height of an ollie. */
export function gapMarge(hOllie: number, k = GAP_CLEARANCE_K): number {
  return Math.max(0, hOllie) * k;
}

export function gapFranchissementTechnique(alt: number, hObs: number, marge: number): boolean {
  return alt > hObs && alt - hObs <= marge;
}

export function gapBigAir(nEnjambes: number, max = GAP_MAX_OBSTACLES): boolean {
  return Math.trunc(nEnjambes) > max;
}

/** Top of an obstacle above the ground; `repli` where it has no height of its own. */
export function hautObstacle(o: { h?: number }, repli: number, reelle = true): number {
  return reelle ? (o.h ?? repli) : repli;
}

/** Radius in metres of a placed object without a box. */
export function rayonObstacleEditeur(
  o?: { rad?: number; type?: string; scale?: number } | null,
): number {
  if (!o) return 0;
  if (o.rad !== undefined) return Math.max(0, o.rad);
  if (o.type === 'rock') return 2.3 * (o.scale ?? 1);
  return o.type === 'streetlamp2' ? 0.4 : 1.7;
}

/** Trees don't count: there are too many of them. Dead ones only sound like trees; logs do count. */
export function gapCompte(o?: Omit<Franchi, 'u' | 'v'> | null): boolean {
  if (!o || o.tree) return false;
  return o.son !== 'sapin' || Boolean(o.tronc || o.haie);
}

/** Key of an obstacle made of several circles; `repli` for a single one. */
export function gapCleObstacle<T>(o: { tronc?: object; canon?: object }, repli: T): object | T {
  return o.tronc ?? o.canon ?? repli;
}

export function gapLargeurFilet(o: { rad?: number; box?: Boite | null }): number {
  return 2 * (o.box ? Math.max(o.box.hx, o.box.hz) : (o.rad ?? 0));
}

const CASE_M = 8;
/** Gap in metres at which two sections still are one barrier. */
const JOINT_M = 0.12;

interface Maillon {
  o: Pick<Franchi, 'u' | 'v' | 'rad' | 'box'>;
  x: number;
  z: number;
  r: number;
}

/** Nets and hedges that touch are one barrier: gives each one's barrier, which is one of them. */
export function gapGroupesFilets<T extends Maillon['o']>(
  objets: readonly T[],
  metres: number,
): Map<T, T> {
  const parents = new Map<T, T>();
  const cases = new Map<string, (Maillon & { o: T })[]>();
  const racine = (o: T): T => {
    let r = o;
    while (parents.get(r) !== r) r = parents.get(r) as T;
    let p = o;
    while (p !== r) {
      const suivant = parents.get(p) as T;
      parents.set(p, r);
      p = suivant;
    }
    return r;
  };
  for (const o of objets) {
    parents.set(o, o);
    const a = { o, x: o.u * metres, z: o.v * metres, r: gapLargeurFilet(o) / 2 };
    const i = Math.floor(a.x / CASE_M);
    const j = Math.floor(a.z / CASE_M);
    const n = Math.ceil((a.r + CASE_M) / CASE_M);
    for (let di = -n; di <= n; di++) {
      for (let dj = -n; dj <= n; dj++) {
        for (const b of cases.get(`${i + di}_${j + dj}`) ?? []) {
          if (Math.hypot(a.x - b.x, a.z - b.z) <= a.r + b.r + JOINT_M) {
            parents.set(racine(o), racine(b.o));
          }
        }
      }
    }
    const cle = `${i}_${j}`;
    const voisins = cases.get(cle);
    if (voisins) voisins.push(a);
    else cases.set(cle, [a]);
  }
  return new Map(objets.map((o) => [o, racine(o)]));
}

/** Is the point over a placed object? */
export function gapDansEmprise(
  du: number,
  dv: number,
  o: Pick<Franchi, 'box' | 'rotY' | 'rad' | 'type' | 'scale'>,
): boolean {
  if (!o.box) return du * du + dv * dv < rayonObstacleEditeur(o) ** 2;
  const c = Math.cos(o.rotY ?? 0);
  const s = Math.sin(o.rotY ?? 0);
  const lx = du * c - dv * s - (o.box.cx ?? 0);
  const lz = du * s + dv * c - (o.box.cz ?? 0);
  return Math.abs(lx) < o.box.hx && Math.abs(lz) < o.box.hz;
}

/** Is the point over a rail of this half-width? */
export function gapDansRail(
  du: number,
  dv: number,
  rail: { cap: number; demiLong: number } | null | undefined,
  demiLargeur: number,
): boolean {
  if (!rail) return false;
  const ax = Math.sin(rail.cap);
  const az = Math.cos(rail.cap);
  return (
    Math.abs(du * ax + dv * az) <= Math.max(0, rail.demiLong) &&
    Math.abs(dv * ax - du * az) <= Math.max(0, demiLargeur)
  );
}

/** Metres that a clearing pays: how thick or how high the obstacle is, whichever is more. */
export function gapMesure(
  o: { rad?: number; box?: Boite | null },
  sommet: number,
  plafond: number,
): number {
  const epaisseur = 2 * (o.box ? Math.min(o.box.hx, o.box.hz) : (o.rad ?? 0));
  return Math.min(plafond, Math.max(epaisseur, sommet));
}

/** Stone of an avalanche, in world metres. */
export interface Pierre {
  x: number;
  y: number;
  z: number;
  taille: number;
}

/** Share of its size that a stone is wide from its middle, and high above it. */
const PIERRE_RAYON = 0.45;
const PIERRE_HAUT = 0.55;

/** Coarse test, before any ground is read: is the stone near the segment's box on the map? */
export function gapPierrePresSegment(
  b: Pierre | null | undefined,
  metres: number,
  u0: number,
  u1: number,
  v0: number,
  v1: number,
): boolean {
  if (!b || !(metres > 0) || !(b.taille > 0)) return false;
  const marge = (PIERRE_RAYON * b.taille) / metres;
  const u = enCarte(b.x, metres);
  const v = enCarte(b.z, metres);
  return u >= u0 - marge && u <= u1 + marge && v >= v0 - marge && v <= v1 + marge;
}

export interface VuePierre {
  u: number;
  v: number;
  rad: number;
  h: number;
  son: 'pierre-avalanche';
  pierre: Pierre;
}

/** The stone as an obstacle like the others. */
export function gapPierreAvalanche(
  b: Pierre | null | undefined,
  metres: number,
  sol?: (u: number, v: number) => number,
): VuePierre | null {
  if (!b || !(metres > 0) || !(b.taille > 0)) return null;
  const u = enCarte(b.x, metres);
  const v = enCarte(b.z, metres);
  const centre = Number.isFinite(b.y) ? b.y - (sol?.(u, v) ?? 0) : 0;
  const h = Math.max(0.1, centre + PIERRE_HAUT * b.taille);
  return { u, v, rad: PIERRE_RAYON * b.taille, h, son: 'pierre-avalanche', pierre: b };
}

export interface ContactTronc {
  /** Nearest point of the log's axis, on the map, and its distance from the middle. */
  u: number;
  v: number;
  rad: number;
  tOff: number;
}

/** Where the point u, v touches a log, which is round from end to end; null where it doesn't. */
export function gapTroncContact(
  u: number,
  v: number,
  T: Tronc,
  metres: number,
): ContactTronc | null {
  const dx = (u - T.u) * metres;
  const dz = (v - T.v) * metres;
  const r = T.ep / 2;
  const demi = Math.max(0, T.L / 2 - r);
  const t = clampv(dx * T.ca + dz * T.sa, -demi, demi);
  if ((dx - T.ca * t) ** 2 + (dz - T.sa * t) ** 2 >= r * r) return null;
  return { u: T.u + (T.ca * t) / metres, v: T.v + (T.sa * t) / metres, rad: r, tOff: t };
}
