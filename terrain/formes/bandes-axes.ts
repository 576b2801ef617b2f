// Couloirs and forest bands raise no ground on this mountain, but sound and
// `terrain-features.ts` ask about them. These answers keep both on their plain path.

import { type CouloirRecord, forestSlot } from './versants';

/** Margin in metres that decor keeps around a path. */
export const PATH_KEEPOUT_M = 1.6;
export const FOREST_PATH_W_M = 7.5;

/** Angle by which the forest path leaves its axis at share t of the band. */
export function forestPathOff(ai: number, t: number): number {
  return forestSlot(ai).amp * (Math.sin(3 * t + 1.7 * ai) - Math.sin(1.7 * ai));
}

/** Angle by which a couloir's path leaves its axis at share t of the stretch. */
export function couloirPathOff(c: CouloirRecord, ai: number, t: number): number {
  return c.amp * (Math.sin(c.cyc * t + c.ph * ai) - Math.sin(c.ph * ai));
}

export function couloirField(_u: number, _v: number): number {
  return 0;
}

export function forestBankField(_u: number, _v: number): number {
  return 0;
}

export function couloirCrestAt(u: number, v: number): boolean {
  return couloirField(u, v) > 0.5;
}

export function snapToCouloirFloor(u: number, v: number): [number, number] {
  return [u, v];
}

export function onCouloirWall(_ang: number, _r: number): boolean {
  return false;
}

export function nearCouloir(_u: number, _v: number, _margeM: number): boolean {
  return false;
}

export function inForestPath(_u: number, _v: number, _margeM: number): boolean {
  return false;
}

/** Whether the point lies within `margeM` metres of a forest that changes what one hears. */
export function nearForest(_u: number, _v: number, _margeM: number): boolean {
  return false;
}
