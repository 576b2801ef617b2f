// The mountain as a recipe: a cone with rollers, landforms, waves and rests on its axes, fine
// relief, and ranges on the horizon. It serves when the baked ground is missing, and the
// workshops bake that ground from it.

import { clampv } from '../../commun/calcul';
import { worldMeters } from '../../commun/coordonnees';
import { reliefFinAt } from '../formes/relief-fin';
import {
  featuresField,
  LIP_SKEW,
  ROLLER_AMP,
  ROLLER_FREQ,
  ROLLER_WARP,
} from '../formes/terrain-features';
import { breatherField, crossCliffField } from '../formes/vagues-axes';
import { pnoise, vnoise } from './noise';
import { reliefAt, reliefLoaded } from './relief';

const APEX_M = 700;
const R_TOP = 0.006;

/** Shape of the ranges on the horizon; lengths are radii (1 is 2,500 m). */
export interface Lointain {
  start: number;
  spread: number;
  rot: number;
  height: number;
  var: number;
  f: number;
  valley: number;
  back: number;
  hills: number;
  hillw: number;
  ang: number;
}

export const LOINTAIN: Readonly<Lointain> = {
  start: 1.01,
  spread: 1.6,
  rot: 0,
  height: 1,
  var: 0.5,
  f: 0.65,
  valley: 1.35,
  back: 1.9,
  hills: 0.18,
  hillw: 1.4,
  ang: 0.3,
};

/** Values beyond these would tear the ground or make it infinite. */
const BORNES: Readonly<Record<keyof Lointain, readonly [number, number]>> = {
  start: [0.5, 6],
  spread: [0.05, 20],
  rot: [-100, 100],
  height: [0, 10],
  var: [0, 10],
  f: [0, 10],
  valley: [0, 10],
  back: [0, 10],
  hills: [0, 10],
  hillw: [0.05, 20],
  ang: [0, 10],
};

/** `base` with the usable values of `lu`; whatever else `lu` holds is ignored. */
export function lointainDepuis(lu: unknown, base: Readonly<Lointain> = LOINTAIN): Lointain {
  const reglages = { ...base };
  if (typeof lu !== 'object' || lu === null || Array.isArray(lu)) return reglages;
  for (const cle of Object.keys(BORNES) as (keyof Lointain)[]) {
    const v = (lu as Record<string, unknown>)[cle];
    const [min, max] = BORNES[cle];
    if (typeof v === 'number' && v >= min && v <= max) reglages[cle] = v;
  }
  return reglages;
}

/** Background rollers, leaning downhill: between -1 and 1 or so. */
function onde(dx: number, dy: number): number {
  const fx = (dx * worldMeters) / ROLLER_FREQ;
  const fz = (dy * worldMeters) / ROLLER_FREQ;
  const wx = fx + (vnoise(0.6 * fx + 5.2, 0.6 * fz + 1.3) - 0.5) * ROLLER_WARP;
  const wz = fz + (vnoise(0.6 * fx + 9.7, 0.6 * fz + 4.1) - 0.5) * ROLLER_WARP;
  const n = 1.5 * pnoise(wx, wz);
  if (n <= 0) return n;
  const long = Math.hypot(fx, fz) || 1e-6;
  const s = LIP_SKEW * n;
  return 1.5 * pnoise(wx - (fx / long) * s, wz - (fz / long) * s);
}

/** Metres of background rollers at a map point; `garde` is the share that landforms leave. */
export function rouleauxAt(u: number, v: number, garde: number): number {
  const r = 2 * Math.hypot(u - 0.5, v - 0.5);
  const e = clampv((r - 0.02) / 0.035, 0, 1) * clampv((1 - r) / 0.05, 0, 1) * garde;
  return e > 0 ? ROLLER_AMP * e * onde(u - 0.5, v - 0.5) : 0;
}

function cloche(t: number, centre: number, largeur: number): number {
  const q = (t - centre) / largeur;
  return Math.exp(-0.5 * q * q);
}

/** Two ranges with hills between them. */
function lointain(r: number, angle: number, m: Lointain): number {
  const t = (r - m.start) / m.spread;
  const b = angle + m.rot;
  const vagues =
    0.55 * Math.sin(4 * b + 1.3) + 0.3 * Math.sin(7 * b + 0.6) + 0.15 * Math.sin(10 * b + 2.1);
  const arriere = 0.65 + m.valley;
  const serre = 1 + 1.4 * m.ang;
  const front =
    m.f * cloche(t, 0.65, t < 0.65 ? 0.52 : 0.26 / serre) * Math.max(0, 1 + 0.6 * m.var * vagues);
  const fond = m.back * cloche(t, arriere, 0.34 / serre) * Math.max(0, 1 + 0.25 * m.var * vagues);
  const pied = 0.08 * clampv(t / 0.6, 0, 1) * Math.max(0, 1 - Math.max(0, t - 0.85) / 1.6);
  const k = Math.max(3, 14 / Math.max(0.3, m.hillw));
  const p = Math.sin(k * b + 1) + 0.5 * Math.sin(0.6 * k * b + 2.3);
  const collines =
    m.hills * 0.5 * (p + Math.sqrt(p * p + 0.06)) * cloche(t, 0.65 + 0.5 * m.valley, 0.32);
  const debut = clampv(t / 0.6, 0, 1);
  let h = (pied + front + fond + collines) * debut * debut * (3 - 2 * debut);
  if (t > arriere + 0.7) h *= Math.max(0, 1 - (t - arriere - 0.7));
  return 640 * m.height * Math.max(0, h);
}

/** Height of the recipe, without what play or an author adds. May be below 0 at the foot. */
export function recetteSol(u: number, v: number, m: Lointain): number {
  const dx = u - 0.5;
  const dy = v - 0.5;
  const r = 2 * Math.hypot(dx, dy);
  let h = r <= R_TOP ? APEX_M : r >= 1 ? 0 : APEX_M * (1 - (r - R_TOP) / (1 - R_TOP));
  if (r < 1.02) {
    const formes = featuresField(u, v);
    h += formes.h;
    h += rouleauxAt(u, v, formes.mask);
    h += crossCliffField(u, v) + breatherField(u, v) + reliefFinAt(u, v, worldMeters);
    if (reliefLoaded()) h += reliefAt(u, v);
  }
  if (r > m.start) h += lointain(r, Math.atan2(dy, dx), m);
  return h;
}
