// Two things that break the even fall of the axes: long cross waves, and one rest on each slope,
// a true flat followed by a wall that gives the height back.

import { creeTirage, pnoise, ssm } from '../hauteurs/noise';
import { PENTE_CONE } from './terrain-features';
import { COULOIRS_AXES, forestR0, forestR1, POST_AXES } from './versants';

const DEMI_M = 2500;

export let ENABLE_CROSS_CLIFFS = true;

/** Shows or hides the cross waves; the list stays. */
export function setCrossCliffs(on: boolean): void {
  ENABLE_CROSS_CLIFFS = on;
}

/** Share of the width over which an end sinks into the slope. */
const FONDU_K = 0.45;
/** Cell in metres of the noise that keeps a crest from being straight, and its strength. */
const BRUIT_M = 90;
const BRUIT = 0.3;

export interface CrossCliffRecord {
  ai: number;
  /** Radius at which the rise begins. */
  r: number;
  h: number;
  ramp: number;
  crest: number;
  back: number;
  depthR: number;
  w: number;
  /** Metres along the axis per metre across. */
  tilt: number;
  off: number;
  seed: number;
}

export const CROSS_CLIFFS: CrossCliffRecord[] = [];

function surCouloir(ai: number, r0: number, r1: number, marge: number): boolean {
  const c = COULOIRS_AXES[ai];
  return r1 > c.r0 - marge && r0 < c.r1 + marge;
}

function essaieVague(
  ai: number,
  tire: () => number,
  voisines: CrossCliffRecord[],
): CrossCliffRecord | null {
  const h = 3 + 5 * tire();
  const ramp = h * (9 + 7 * tire());
  const crest = tire() * tire() * 40;
  const back = 1.35 * ramp;
  const depthR = (ramp + crest + back) / DEMI_M;
  const r = 0.16 + tire() * (0.92 - 0.16 - depthR);
  if (surCouloir(ai, r, r + depthR, 0.01)) return null;
  for (const m of voisines) {
    if (Math.abs(m.r - r) < Math.max(depthR, m.depthR) * 0.5 + 0.012) return null;
  }
  const w = 110 + 130 * tire();
  const tilt = (2 * tire() - 1) * 0.22;
  const off = (2 * tire() - 1) * 45;
  return { ai, r, h, ramp, crest, back, depthR, w, tilt, off, seed: 100 * tire() };
}

export function genCrossCliffs(): void {
  CROSS_CLIFFS.length = 0;
  const tire = creeTirage(31337);
  for (let ai = 0; ai < POST_AXES.length; ai++) {
    const n = 2 + Math.floor(2 * tire());
    const vagues: CrossCliffRecord[] = [];
    for (let k = 0; k < n; k++) {
      for (let essai = 0; essai < 90; essai++) {
        const vague = essaieVague(ai, tire, vagues);
        if (!vague) continue;
        vagues.push(vague);
        break;
      }
    }
    CROSS_CLIFFS.push(...vagues);
  }
}

function profilVague(c: CrossCliffRecord, a: number): number {
  if (a < c.ramp) return ssm(a / c.ramp);
  if (a < c.ramp + c.crest) return 1;
  return 1 - ssm((a - c.ramp - c.crest) / c.back);
}

/** Metres that the cross waves add; where two meet, the higher one stands. */
export function crossCliffField(u: number, v: number): number {
  const dx = u - 0.5;
  const dz = v - 0.5;
  const r = 2 * Math.hypot(dx, dz);
  if (!ENABLE_CROSS_CLIFFS || r < 0.02) return 0;
  const R = DEMI_M * r;
  const theta = Math.atan2(dz, dx);
  let out = 0;
  for (let i = 0; i < CROSS_CLIFFS.length; i++) {
    const c = CROSS_CLIFFS[i];
    const latM = ecartAxe(theta, c.ai) * R - c.off;
    const cote = Math.abs(latM);
    const demi = c.w / 2;
    const fondu = FONDU_K * c.w;
    if (cote > demi + fondu) continue;
    const a = R - DEMI_M * c.r + latM * c.tilt;
    if (a <= 0 || a >= c.ramp + c.crest + c.back) continue;
    const bruit = pnoise((5000 * u) / BRUIT_M + c.seed, (5000 * v) / BRUIT_M - c.seed);
    const bout = cote <= demi ? 1 : 1 - ssm((cote - demi) / fondu);
    out = Math.max(out, c.h * (1 + 2 * BRUIT * bruit) * profilVague(c, a) * bout);
  }
  return out;
}

/** Angle between a direction and a slope's axis, never negative. */
function ecartAxe(theta: number, ai: number): number {
  const d = Math.abs(theta - POST_AXES[ai]);
  return d > Math.PI ? 2 * Math.PI - d : d;
}

const BR_MONTEE_H = 3;
const BR_RAMP_M = 27;
const BR_FLAT_M = 55;
const BR_BACK_M = 70;
const BR_LONG_M = BR_RAMP_M + BR_FLAT_M + BR_BACK_M;
const BR_DEMI_M = 100;
const BR_FONDU_M = 90;

export interface BreatherRecord {
  ai: number;
  /** Radius at which the rise begins. */
  r: number;
}

export const BREATHERS: BreatherRecord[] = [];

function reposInterdit(ai: number, r0: number, r1: number): boolean {
  if (surCouloir(ai, r0, r1, 0.02)) return true;
  return r1 > forestR0(ai) - 0.02 && r0 < forestR1(ai) + 0.02;
}

export function genBreathers(): void {
  BREATHERS.length = 0;
  const tire = creeTirage(20260718);
  const longR = BR_LONG_M / DEMI_M;
  for (let ai = 0; ai < POST_AXES.length; ai++) {
    for (let essai = 0; essai < 200; essai++) {
      const r = 0.6 + tire() * (0.84 - 0.6 - longR);
      if (reposInterdit(ai, r, r + longR)) continue;
      // One draw more belongs to each rest: the next slope's place hangs on it.
      tire();
      BREATHERS.push({ ai, r });
      break;
    }
  }
}

function profilRepos(a: number): number {
  if (a < BR_RAMP_M) return BR_MONTEE_H * ssm(a / BR_RAMP_M);
  if (a < BR_RAMP_M + BR_FLAT_M) return BR_MONTEE_H + PENTE_CONE * (a - BR_RAMP_M);
  const sommet = BR_MONTEE_H + PENTE_CONE * BR_FLAT_M;
  return sommet * (1 - ssm((a - BR_RAMP_M - BR_FLAT_M) / BR_BACK_M));
}

/** Metres that the rests add. */
export function breatherField(u: number, v: number): number {
  const dx = u - 0.5;
  const dz = v - 0.5;
  const r = 2 * Math.hypot(dx, dz);
  if (r < 0.02) return 0;
  const R = DEMI_M * r;
  const theta = Math.atan2(dz, dx);
  let out = 0;
  for (let i = 0; i < BREATHERS.length; i++) {
    const b = BREATHERS[i];
    const a = R - DEMI_M * b.r;
    if (a <= 0 || a >= BR_LONG_M) continue;
    const lat = ecartAxe(theta, b.ai) * R;
    if (lat > BR_DEMI_M + BR_FONDU_M) continue;
    const bord = lat <= BR_DEMI_M ? 1 : 1 - ssm((lat - BR_DEMI_M) / BR_FONDU_M);
    out = Math.max(out, profilRepos(a) * bord);
  }
  return out;
}

genCrossCliffs();
genBreathers();
