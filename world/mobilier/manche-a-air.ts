// Windsocks: they turn and droop with the wind.

import type { Object3D } from 'three';
import { rapproche } from '../../commun/cadence';

export const reglages = {
  /** Windsocks follow the wind. */
  ENABLE_MANCHE_VENT: true,
};

/** Metres per second of a full gust. */
export const V_PLEIN = 12;
/** Wind in m/s in which a sock hangs half way down. */
const V_45 = 5;
/** Seconds that its heading and its droop lag behind. */
const TAU_CAP = 1.2;
const TAU_PLI = 0.9;

export interface MancheAir {
  racine: Object3D;
  /** The mast turns, the sock droops. */
  mat: Object3D;
  toile: Object3D;
  /** Heading in the world, and angle below the horizontal; null until the first image. */
  cap: number | null;
  pli: number | null;
}

/** Every placed windsock. */
export const MANCHES: MancheAir[] = [];

/** Finds the parts that move in a placed windsock; null when they are missing. */
export function mancheAttache(racine: Object3D): MancheAir | null {
  const mat = racine.getObjectByName('manche-mat');
  const toile = racine.getObjectByName('manche-chaussette');
  return mat && toile ? { racine, mat, toile, cap: null, pli: null } : null;
}

/** Takes a windsock off the list with its object. */
export function mancheRetiree(racine: Object3D): void {
  const i = MANCHES.findIndex((manche) => manche.racine === racine);
  if (i >= 0) MANCHES.splice(i, 1);
}

/** Heading of a sock that points where the wind blows. */
export function mancheCap({ x, z }: { x: number; z: number }): number {
  return Math.atan2(-z, x);
}

/** Its angle below the horizontal: straight down without wind. */
export function mancheInclinaison(force: number): number {
  const v = V_PLEIN * Math.max(0, force);
  return Math.PI / 2 - Math.atan((v / V_45) ** 2);
}

/** Moves one windsock; the wind blows along `vent` with a strength of 0 to 1. */
export function mancheMaj(
  manche: MancheAir,
  vent: { x: number; z: number },
  force: number,
  dt: number,
): void {
  const cap = mancheCap(vent);
  const pli = mancheInclinaison(force);
  manche.cap ??= cap;
  manche.pli ??= pli;
  const tour = cap - manche.cap;
  const court = tour - 2 * Math.PI * Math.floor((tour + Math.PI) / (2 * Math.PI));
  manche.cap += court * (1 - Math.exp(-dt / TAU_CAP));
  manche.pli = rapproche(manche.pli, pli, dt, TAU_PLI);
  manche.mat.rotation.y = manche.cap - manche.racine.rotation.y;
  manche.toile.rotation.z = -manche.pli;
}
