// State that the plan of the mountain and the radar share. Nothing here draws.
import { clampv } from '../../commun/calcul';
import { etatDescente } from '../../etat/etat-descente';
import { ecrisJson, lisJson } from '../../modes/progres/stockage';

export interface PointCarte {
  u: number;
  v: number;
}

const CLE = 'crivane.waypoints';

/** Row selected in the plan's list, and the cursor that aims the waypoint. */
export const etatCarte = { carteSel: 0, wpCur: { u: 0.5, v: 0.5 } };

/** The player's waypoint: none or one. */
export const wpList: PointCarte[] = reperesLus(lisJson(CLE));

/** While a time runs the plan lists destinations, otherwise riddles. */
export function carteModeCourses(): boolean {
  return etatDescente.chrono || etatDescente.crEnCours >= 0;
}

/** The waypoint in whatever the store holds: the last one that has a place. */
export function reperesLus(lu: unknown): PointCarte[] {
  if (!Array.isArray(lu)) return [];
  return lu
    .map((p) => ({ u: Number(p?.u), v: Number(p?.v) }))
    .filter((p) => Number.isFinite(p.u) && Number.isFinite(p.v))
    .slice(-1);
}

/** Stores the waypoint; call it after each change of `wpList`. */
export function wpSave(): void {
  ecrisJson(CLE, wpList);
}

/** Puts the waypoint there, in place of the old one; false on the plan's edge and beyond. */
export function wpPose({ u, v }: PointCarte): boolean {
  if (!(u > 0 && u < 1 && v > 0 && v < 1)) return false;
  wpList.splice(0, wpList.length, { u, v });
  wpSave();
  return true;
}

/** False when there was none. */
export function wpEfface(): boolean {
  if (wpList.length === 0) return false;
  wpList.length = 0;
  wpSave();
  return true;
}

/** Share of the plan that the cursor crosses in a second, with the stick pushed to its end. */
const WP_CUR_SPD = 0.78;
const REPOS = 0.2;

const avance = (place: number, axe: number, dt: number): number =>
  Math.abs(axe) > REPOS ? clampv(place + axe * WP_CUR_SPD * dt, 0, 1) : place;

/** Moves the cursor as the stick has asked for `dt` seconds; false when the stick rests. */
export function wpVise(x: number, y: number, dt: number): boolean {
  const { u, v } = etatCarte.wpCur;
  etatCarte.wpCur = { u: avance(u, x, dt), v: avance(v, y, dt) };
  return Math.abs(x) > REPOS || Math.abs(y) > REPOS;
}
