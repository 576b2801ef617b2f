// Fine modelling of the snow: undulations of a few tens of metres between summit and foot, and
// broader ones across the flat between the villages.

import { clampv, doux, lerpv } from '../../commun/calcul';
import { hachage } from '../../commun/hasard';
import { corridorFactor, POST_AXES, POST_FOOT } from './versants';

export let ENABLE_RELIEF_FIN = true;
/** 1 is the tuned relief; above 2 it makes climbs that stop a sled. */
export let RF_AMP = 1;
/** Share of the modelling that an axis keeps. */
const RF_PISTE = 0.3;

export let ENABLE_FN_BOSSES = true;
export let FNB_AMP = 1;

/** Radius in metres that the undulations of the foot leave clear around each village. */
const VILLAGE_M = 300;
const VILLAGES = POST_AXES.map((a) => [
  Math.cos(a) * POST_FOOT * 2500,
  Math.sin(a) * POST_FOOT * 2500,
]);

export function setReliefFin(on: boolean, amp?: number): void {
  ENABLE_RELIEF_FIN = !!on;
  if (amp != null) RF_AMP = amp;
}

export function setFnBosses(on: boolean, amp?: number): void {
  ENABLE_FN_BOSSES = !!on;
  if (amp != null) FNB_AMP = amp;
}

/** This relief's own value noise, in [0, 1). */
function _vn(x: number, y: number): number {
  const xi = Math.floor(x);
  const yi = Math.floor(y);
  const fx = x - xi;
  const fy = y - yi;
  const sx = doux(fx);
  const sy = doux(fy);
  const a = hachage(xi, yi);
  const c = hachage(xi, yi + 1);
  const p = lerpv(a, hachage(xi + 1, yi), sx);
  const q = lerpv(c, hachage(xi + 1, yi + 1), sx);
  return lerpv(p, q, sy);
}

/** Metres of fine relief; 0 near the summit and the arrivals, which must not move. */
export function reliefFinAt(u: number, v: number, metres: number): number {
  if (!ENABLE_RELIEF_FIN || RF_AMP === 0) return 0;
  const dx = u - 0.5;
  const dy = v - 0.5;
  const r = 2 * Math.hypot(dx, dy);
  const e = clampv((r - 0.05) / 0.06, 0, 1) * clampv((0.99 - r) / 0.05, 0, 1);
  if (e <= 0) return 0;
  const x = dx * metres;
  const y = dy * metres;
  const large = _vn(x / 90 + 11.3, y / 90 + 4.7) - 0.5;
  const fin = _vn(x / 32 + 57.1, y / 32 + 23.9) - 0.5;
  const piste = lerpv(RF_PISTE, 1, 1 - corridorFactor(u, v));
  return (2 * large * 0.9 + 2 * fin * 0.32) * RF_AMP * e * piste;
}

/** The snow front adds nothing of its own; the recipe keeps its place. */
export function frontNeigeAt(_u: number, _v: number, _metres: number): number {
  return 0;
}

/** Metres of undulation on both sides of the arrival ring, away from the villages. */
export function fnBossesAt(u: number, v: number, metres: number): number {
  if (!ENABLE_FN_BOSSES || FNB_AMP === 0) return 0;
  const dx = u - 0.5;
  const dy = v - 0.5;
  const r = 2 * Math.hypot(dx, dy);
  const e = clampv((r - 0.88) / 0.05, 0, 1) * clampv((1.15 - r) / 0.05, 0, 1);
  if (e <= 0) return 0;
  const x = dx * metres;
  const y = dy * metres;
  let libre = 1;
  for (let i = 0; i < VILLAGES.length; i++) {
    const t = Math.hypot(x - VILLAGES[i][0], y - VILLAGES[i][1]) / VILLAGE_M;
    libre = Math.min(libre, doux(t));
  }
  if (libre <= 0) return 0;
  const large = _vn(x / 260 + 137.7, y / 260 + 41.1) - 0.5;
  const moyen = _vn(x / 100 + 19.3, y / 100 + 88.5) - 0.5;
  return (2 * large * 5.5 + 2 * moyen * 1.3) * FNB_AMP * e * libre;
}
