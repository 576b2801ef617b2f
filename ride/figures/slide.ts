// Law of the rail slide: which placed models are rails, when one catches the sled and carries it,
// and the help that a rider gets who is about to miss one narrowly.
//
// A rail has no direction: arriving along it one way or the other is the same gesture, so angles
// to a rail go from 0 to 90 degrees.

import { clampv } from '../../commun/calcul';
import { CELL_M, cleCase, worldMeters, wX, wZ } from '../../commun/coordonnees';
import type { EtatSlide } from '../../etat/etat-luge';
import type { RailRec } from '../../etat/etat-objets';
import { angleProche } from '../../terrain/formes/versants';
import { genre } from '../../terrain/objets/genres';

/** Share of the speed that a rail takes in a second. */
export const RAIL_FROT = 0.16;
/** Seconds in which the nose turns back to the fall line after a slide. */
export const TAU_REALIGN = 0.32;
/** Heights in metres around the top of a rail within which it catches the sled. */
export const RAIL_PRISE_M = 0.95;
/** Metres on each side of its axis within which it does. */
export const RAIL_CAPTURE_M = 2;
/** Widest angle to a rail at which it does. */
export const ANGLE_CIBLE_DEG = 0;
export const TOLERANCE_DEG = 30;

const RAD = Math.PI / 180;

export function estRail(type: unknown): boolean {
  return genre(type).rail === true;
}

/** Angle in degrees, 0 to 90, between a heading and a rail. */
export function angleAuRail(capLuge: number, capRail: number): number {
  return Math.asin(Math.abs(Math.sin(capLuge - capRail))) / RAD;
}

export function slideAccepte(ecartDeg: number): boolean {
  return Math.abs(ANGLE_CIBLE_DEG - ecartDeg) <= TOLERANCE_DEG;
}

/** Does a flying sled climb onto the end of a rail from a little below its top? */
export function monteeSurRail(
  enAir: boolean,
  ecartDeg: number,
  altitude: number,
  dessus: number,
): boolean {
  return enAir && slideAccepte(ecartDeg) && altitude >= dessus - RAIL_PRISE_M;
}

export function slideDebut(rail: RailRec, sens: 1 | -1, s: number): EtatSlide {
  return { rail, sens, s, s0: s, angle: 0, grind: 0, appuis: [] };
}

/** Moves on at `v` m/s for `dt` seconds; false once the rail ends. */
export function slidePas(sl: EtatSlide, v: number, dt: number): boolean {
  sl.s += sl.sens * v * dt;
  return Math.abs(sl.s) <= sl.rail.demiLong;
}

/** What `dt` seconds of rail leave of a speed. */
export function slideVitesse(v: number, dt: number): number {
  return v * Math.exp(-RAIL_FROT * dt);
}

/** Place on a rail and on the map. */
export interface PointRail {
  s: number;
  u: number;
  v: number;
}

/** The point `s` metres from the middle of a rail, or the end of the rail before it. */
export function pointSurRail(
  { u, v, cap, demiLong }: Pick<RailRec, 'u' | 'v' | 'cap' | 'demiLong'>,
  s: number,
  sortie: PointRail = { s: 0, u: 0, v: 0 },
): PointRail {
  sortie.s = clampv(s, -demiLong, demiLong);
  sortie.u = u + (Math.sin(cap) * sortie.s) / worldMeters;
  sortie.v = v + (Math.cos(cap) * sortie.s) / worldMeters;
  return sortie;
}

/** Turns a heading toward the fall line, the shorter way. */
export function capRealigne(cap: number, capPente: number, dt: number): number {
  return cap + angleProche(capPente - cap) * (1 - Math.exp(-dt / TAU_REALIGN));
}

/** Rails by the 48 m cells that they cross, so that a long one is found from its ends too. */
export type GrilleRails = Map<number, RailRec[]>;

export function viseeGrilleRange(rails: readonly RailRec[]): GrilleRails {
  const grille: GrilleRails = new Map();
  for (const rail of rails) {
    const n = Math.max(1, Math.ceil((4 * rail.demiLong) / CELL_M));
    for (let k = 0; k <= n; k++) {
      const { u, v } = pointSurRail(rail, rail.demiLong * ((2 * k) / n - 1));
      const cle = cleCase(wX(u), wZ(v));
      const cellule = grille.get(cle);
      if (!cellule) grille.set(cle, [rail]);
      else if (!cellule.includes(rail)) cellule.push(rail);
    }
  }
  return grille;
}

/** How far ahead a flight is helped, and how far beyond the reach of a rail, in metres. */
export const VISEE_M = 18;
export const VISEE_LAT_M = 3.5;
/** Widest angle in degrees between rider and rail, and widest gap in height, at which it is. */
export const VISEE_ANGLE_DEG = 28;
export const VISEE_HAUT_M = 4;
/** Most that a flight is turned, in degrees per second: toward the nearest point of the rail … */
export const VISEE_DEG_S = 18;
/** … or toward a point farther on, so that the sled joins the rail at this angle. */
export const ENABLE_VISEE_RAIL_TANGENTE = true;
export const VISEE_RACC_ANGLE_DEG = 25;
export const VISEE_RACC_DEG_S = 22;

/** A flight that may be helped. */
export interface Vol {
  rails: readonly RailRec[];
  /** Left out or empty, every rail is looked at; the answer is the same. */
  grille?: GrilleRails | null;
  /** Receives how many rails were looked at. */
  compte?: { examines: number };
  u: number;
  v: number;
  /** Height in metres, direction of the flight, heading of the rider. */
  y: number;
  vx: number;
  vz: number;
  cap: number;
  dt?: number;
  /** Height of the ground. */
  hFn?(u: number, v: number): number;
  tangente?: boolean;
}

/** Turn of the flight in this step, and the rail that it aims at: -1 for none. */
export interface Visee {
  rot: number;
  rail: number;
}

const rang = (m: number): number => Math.trunc(m / CELL_M);

const trouve = { d: 0, cap: 0, rail: null as RailRec | null, examines: 0 };

/** Which way to turn a flight so that it doesn't miss a rail narrowly. */
export function viseeRail(vol: Vol, sortie: Visee = { rot: 0, rail: -1 }): Visee {
  const { rails, grille, u, v, vx, vz, dt = 1 / 60 } = vol;
  sortie.rot = 0;
  sortie.rail = -1;
  const vite = Math.hypot(vx, vz);
  if (rails.length === 0 || vite <= 1e-6) return sortie;
  const tangente = ENABLE_VISEE_RAIL_TANGENTE && vol.tangente !== false;
  trouve.rail = null;
  trouve.d = Number.POSITIVE_INFINITY;
  trouve.examines = 0;
  if (grille?.size) {
    const dx = vx / vite;
    const dz = vz / vite;
    const loin = VISEE_M + CELL_M;
    const cote = RAIL_CAPTURE_M + VISEE_LAT_M;
    const i1 = rang(wX(u) + Math.max(0, dx * loin) + cote);
    const j1 = rang(wZ(v) + Math.max(0, dz * loin) + cote);
    for (let i = rang(wX(u) + Math.min(0, dx * loin) - cote); i <= i1; i++) {
      for (let j = rang(wZ(v) + Math.min(0, dz * loin) - cote); j <= j1; j++) {
        const cellule = grille.get(cleCase(i * CELL_M, j * CELL_M));
        if (cellule) for (const rail of cellule) vise(vol, rail, tangente);
      }
    }
  } else for (const rail of rails) vise(vol, rail, tangente);
  if (vol.compte) vol.compte.examines = trouve.examines;
  if (!trouve.rail) return sortie;
  const max = (tangente ? VISEE_RACC_DEG_S : VISEE_DEG_S) * RAD * dt;
  sortie.rot = clampv(angleProche(trouve.cap - Math.atan2(vx, vz)), -max, max);
  sortie.rail = rails.indexOf(trouve.rail);
  return sortie;
}

/** Keeps the rail in `trouve` when its point to aim at is the nearest so far. */
function vise({ u, v, y, vx, vz, cap, hFn }: Vol, rail: RailRec, tangente: boolean): void {
  trouve.examines++;
  const dx = (u - rail.u) * worldMeters;
  const dz = (v - rail.v) * worldMeters;
  const ax = Math.sin(rail.cap);
  const az = Math.cos(rail.cap);
  const le = dx * ax + dz * az;
  const travers = Math.abs(dz * ax - dx * az);
  if (travers <= RAIL_CAPTURE_M || travers > RAIL_CAPTURE_M + VISEE_LAT_M) return;
  let but = clampv(le, -rail.demiLong, rail.demiLong);
  if (tangente) {
    const sens = vx * ax + vz * az >= 0 ? 1 : -1;
    const joint = le + (sens * travers) / Math.tan(VISEE_RACC_ANGLE_DEG * RAD);
    but = clampv(joint, -rail.demiLong, rail.demiLong);
    // Too little rail is left to join it without a break.
    if ((but - le) * sens < travers / Math.tan(VISEE_ANGLE_DEG * RAD)) return;
  }
  const cx = ax * but - dx;
  const cz = az * but - dz;
  const d = Math.hypot(cx, cz);
  if (d < 1 || d > VISEE_M || d >= trouve.d) return;
  if (cx * vx + cz * vz < 0.2 * d * Math.hypot(vx, vz)) return;
  if (angleAuRail(cap, rail.cap) > VISEE_ANGLE_DEG) return;
  if (hFn) {
    const sol = hFn(rail.u + (ax * but) / worldMeters, rail.v + (az * but) / worldMeters);
    if (Math.abs(y - sol - rail.haut) > VISEE_HAUT_M) return;
  }
  trouve.d = d;
  trouve.cap = Math.atan2(cx, cz);
  trouve.rail = rail;
}
