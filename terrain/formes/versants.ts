// The four slopes: their names, the directions in which they fall, and the bands of forest and
// couloir along each axis. The row of a slope is the key under which times, medals and saved
// games are stored, so the order never changes.

import { enCarte } from '../../commun/coordonnees';
import { etatDescente } from '../../etat/etat-descente';

const DEMI_M = 2500;

export const POST_NOMS = ['Zuvuriz', 'Davoriz', 'Vodar', 'Vodivi'] as const;

/** Direction of each slope as an angle in the plane x, z: 0 is +x, π/2 is +z. */
export const POST_AXES = [Math.PI / 2, -Math.PI / 2, Math.PI, 0] as const;

/** Angle of the current slope's axis in radians; downhill is (cos, sin) in x, z. */
export function axeDuVersant(): number {
  return POST_AXES[etatDescente.versantCible] ?? POST_AXES[0];
}

/** Radius at which a descent ends, 12.5 m beyond the foot of the cone. */
export const POST_FOOT = 1.005;

/** Village at the foot of a slope; `wx`, `wz` in metres from the summit. */
export interface Arrivee {
  name: string;
  u: number;
  v: number;
  wx: number;
  wz: number;
}

/** The four arrival villages, in the order of the slopes. */
export const ARRIVEES: readonly Arrivee[] = POST_NOMS.map((name, i) => {
  const wx = Math.cos(POST_AXES[i]) * POST_FOOT * DEMI_M;
  const wz = Math.sin(POST_AXES[i]) * POST_FOOT * DEMI_M;
  const cote = 2 * DEMI_M;
  return { name, u: enCarte(wx, cote), v: enCarte(wz, cote), wx, wz };
});

/** Half-width, as an angle, of the corridor around each axis. */
export const CORRIDOR_ANG = 0.07;

/** Stretch of an axis between two radii; `amp` is the meander of the path through it. */
export interface BandSlot {
  r0: number;
  r1: number;
  amp: number;
}

const FOREST_SLOT: readonly BandSlot[] = [
  { r0: 0.415, r1: 0.565, amp: 0.015 },
  { r0: 0.08, r1: 0.23, amp: 0.047 },
];
const COULOIR_SLOT: readonly BandSlot[] = [
  { r0: 0.08, r1: 0.13, amp: 0.024 },
  { r0: 0.415, r1: 0.465, amp: 0.0057 },
];

/** Slot that the bands of each axis take, so that neighbouring slopes differ. */
export const AXIS_ORDER = [0, 1, 0, 1] as const;

export const FOREST_HALF_M = 110;
/** Bounds over all axes: a quick test before the real one. */
export const FOREST_R_MIN = 0.08;
export const FOREST_R_MAX = 0.565;
export const FOREST_FEAT_MARGIN_R = 0.028;
export const FOREST_FEAT_MARGIN_A = 0.03;

export function forestSlot(ai: number): BandSlot {
  return FOREST_SLOT[AXIS_ORDER[ai]];
}

export function couloirSlot(ai: number): BandSlot {
  return COULOIR_SLOT[AXIS_ORDER[ai]];
}

export function forestR0(ai: number): number {
  return forestSlot(ai).r0;
}

export function forestR1(ai: number): number {
  return forestSlot(ai).r1;
}

/** Angle that `m` metres cover at radius r; finite at the summit. */
export function mToAng(m: number, r: number): number {
  return m / Math.max(1, r * DEMI_M);
}

/** Half of the angle that a strip `wM` metres wide covers at radius r. */
export function pathHalfAng(r: number, wM: number): number {
  return mToAng(wM / 2, r);
}

export function forestHalfAng(r: number): number {
  return mToAng(FOREST_HALF_M, r);
}

/** Angle wrapped to half a turn on either side of 0. */
export function angleProche(d: number): number {
  return Math.atan2(Math.sin(d), Math.cos(d));
}

/** Stretch of an axis that waves and rests keep clear, with the line of its path. */
export interface CouloirRecord extends BandSlot {
  ai: number;
  cyc: number;
  ph: number;
}

export const COULOIRS_AXES: readonly CouloirRecord[] = POST_AXES.map((_, ai) => ({
  ai,
  ...couloirSlot(ai),
  cyc: 3.0,
  ph: 2.6,
}));

/** 1 on a descent axis and near the summit, falling to 0 at `CORRIDOR_ANG` beside it. */
export function corridorFactor(u: number, v: number): number {
  const dx = u - 0.5;
  const dz = v - 0.5;
  if (Math.hypot(dx, dz) < 0.02) return 1;
  const quart = Math.PI / 2;
  const a = ((Math.atan2(dz, dx) % quart) + quart) % quart;
  return Math.max(0, 1 - Math.min(a, quart - a) / CORRIDOR_ANG);
}

/** Whether the point at angle `ang`, radius r lies in an axis's forest, margins included. */
export function inForestBand(ang: number, r: number): boolean {
  const m = FOREST_FEAT_MARGIN_R;
  if (r < FOREST_R_MIN - m || r > FOREST_R_MAX + m) return false;
  for (let ai = 0; ai < POST_AXES.length; ai++) {
    if (r < forestR0(ai) - m || r > forestR1(ai) + m) continue;
    const d = Math.abs(angleProche(ang - POST_AXES[ai]));
    if (d < forestHalfAng(r) + FOREST_FEAT_MARGIN_A) return true;
  }
  return false;
}
