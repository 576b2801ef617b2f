// Terraces around rock bars, and the mounds under relief rocks, as one layer of the ground. A
// rock bar is a step in the slope: its snowy top joins the ground above, its stone face shows
// below. The terrace keeps the ground from burying the face or leaving a step at its crown.

import { doux, lerpv } from '../../commun/calcul';
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import type { TracePiste } from '../pistes/pistes';
import {
  type AssiseLiee,
  type Degagement,
  partHorsPistes,
  pistesProches,
  reliefLieGain,
  retraitPistes,
} from './reliefs-lies';

export const ENABLE_RELIEF_BARRES = true;

/** Extent of a bar's snowy top in its model's own units; +z points down the slope. */
export interface BordAmont {
  x0: number;
  x1: number;
  z: number;
  aval: number;
  haut: number;
}

/** Where a bar stands. */
export interface PoseBarre {
  u: number;
  v: number;
  scale: number;
  rotY: number;
  sink: number;
}

/** Fade widths beside a bar, above it and below it. */
const BORD_M = 24;
const AMONT_M = 38;
const AVAL_M = 55;

interface FormeBarre extends Degagement {
  x: number;
  z: number;
  cos: number;
  sin: number;
  x0: number;
  x1: number;
  z0: number;
  z1: number;
  /** Level of the terrace and of the ground before the face. */
  haut: number;
  bas: number;
}

interface Case {
  barres: FormeBarre[];
  assises: AssiseLiee[];
}

const CASE_M = 128;
let cases: Map<number, Case> | null = null;
let traces: readonly TracePiste[] = [];

/** Height at which each prepared bar stands, with the pose for which it holds. */
const posees = new WeakMap<PoseBarre, PoseBarre & { y: number }>();

/** World height of a bar's model, when the terrace was cut for its present pose. */
export function hauteurBarrePreparee(rec: PoseBarre): number | null {
  const p = posees.get(rec);
  const meme =
    p?.u === rec.u &&
    p.v === rec.v &&
    p.scale === rec.scale &&
    p.rotY === rec.rotY &&
    p.sink === rec.sink;
  return p && meme ? p.y : null;
}

function cle(i: number, k: number): number {
  return (i + 2048) * 4096 + k + 2048;
}

function range(index: Map<number, Case>, x: number, z: number, ex: number, ez: number): Case[] {
  const touchees: Case[] = [];
  for (let i = Math.floor((x - ex) / CASE_M); i <= Math.floor((x + ex) / CASE_M); i++) {
    for (let k = Math.floor((z - ez) / CASE_M); k <= Math.floor((z + ez) / CASE_M); k++) {
      const c = index.get(cle(i, k)) ?? { barres: [], assises: [] };
      index.set(cle(i, k), c);
      touchees.push(c);
    }
  }
  return touchees;
}

function portee(f: Pick<FormeBarre, 'x0' | 'x1' | 'z0' | 'z1'>): number {
  const cote = Math.max(Math.abs(f.x0), Math.abs(f.x1)) + BORD_M;
  return Math.hypot(cote, Math.max(Math.abs(f.z0 - AMONT_M), Math.abs(f.z1 + AVAL_M)));
}

/** Ground in absolute metres. */
type Sol = (u: number, v: number) => number;

function prepareBarre(rec: PoseBarre, bord: BordAmont, sol: Sol, metres: number): FormeBarre {
  const s = rec.scale || 1;
  const cos = Math.cos(rec.rotY);
  const sin = Math.sin(rec.rotY);
  const coins = { x0: bord.x0 * s, x1: bord.x1 * s, z0: bord.z * s, z1: bord.aval * s };
  const H = (a: number, b: number): number =>
    sol(rec.u + (a * cos + b * sin) / metres, rec.v + (b * cos - a * sin) / metres);
  let haut = Infinity;
  for (let a = coins.x0; a <= coins.x1; a++) haut = Math.min(haut, H(a, coins.z0));
  haut -= rec.sink;
  const x = wX(rec.u, metres);
  const z = wZ(rec.v, metres);
  const retrait = retraitPistes(metres);
  return {
    x,
    z,
    cos,
    sin,
    ...coins,
    haut,
    bas: Math.min(haut - 10, H(0, coins.z1 + 25)),
    retrait,
    pistes: pistesProches(traces, x, z, portee(coins) + retrait + 6),
  };
}

/**
 * Prepares the layer for these bars and mounds. `sol` reads the ground, `oublie` makes it forget
 * what it knows; `origine` is subtracted to get world heights. Without `pistes` the last ones
 * are kept.
 */
export function prepareReliefBarres(
  barres: readonly (readonly [PoseBarre, BordAmont])[],
  assises: readonly AssiseLiee[],
  sol: Sol,
  oublie: () => void,
  origine = 0,
  pistes?: readonly TracePiste[],
  metres = worldMeters,
): void {
  if (pistes) traces = pistes;
  // The bars must read the ground without themselves.
  cases = null;
  oublie();
  const index = new Map<number, Case>();
  for (const [rec, bord] of ENABLE_RELIEF_BARRES ? barres : []) {
    const f = prepareBarre(rec, bord, sol, metres);
    // The crown stands a little under the terrace, so that no stone edge shows.
    const y = f.haut - bord.haut * (rec.scale || 1) - origine - 0.12;
    posees.set(rec, { u: rec.u, v: rec.v, scale: rec.scale, rotY: rec.rotY, sink: rec.sink, y });
    const e = portee(f);
    for (const c of range(index, f.x, f.z, e, e)) c.barres.push(f);
  }
  for (const a of assises) {
    const ex = Math.abs(a.cos) * a.hx + Math.abs(a.sin) * a.hz;
    const ez = Math.abs(a.sin) * a.hx + Math.abs(a.cos) * a.hz;
    // The wandering edge reaches a tenth beyond the ellipse.
    for (const c of range(index, a.x, a.z, 1.1 * ex, 1.1 * ez)) c.assises.push(a);
  }
  cases = index.size > 0 ? index : null;
  oublie();
}

function terrasse(h: number, f: FormeBarre, x: number, z: number): number {
  const dx = x - f.x;
  const dz = z - f.z;
  const a = dx * f.cos - dz * f.sin;
  const b = dx * f.sin + dz * f.cos;
  if (a < f.x0 - BORD_M || a > f.x1 + BORD_M) return h;
  if (b < f.z0 - AMONT_M || b > f.z1 + AVAL_M) return h;
  const cote = 1 - doux(Math.max(f.x0 - a, a - f.x1, 0) / BORD_M);
  const amont = doux((b - f.z0 + AMONT_M) / AMONT_M);
  const aval = 1 - doux((b - f.z1 - 18) / (AVAL_M - 18));
  // The drop lies one cell behind the face, or the mesh's triangles would cross the stone.
  const chute = doux((b - f.z1 + f.retrait + 1) / 2);
  const cible = lerpv(f.haut, f.bas, chute);
  return h + (cible - h) * cote * amont * aval * partHorsPistes(f, x, z);
}

/** Ground layer: height h at a map point with mounds and terraces. */
export function reliefBarresSol(h: number, u: number, v: number, metres = worldMeters): number {
  if (!cases) return h;
  const x = wX(u, metres);
  const z = wZ(v, metres);
  const ici = cases.get(cle(Math.floor(x / CASE_M), Math.floor(z / CASE_M)));
  if (!ici) return h;
  let gain = 0;
  for (const a of ici.assises) gain = Math.max(gain, reliefLieGain(a, x, z));
  let sol = h + gain;
  for (const f of ici.barres) sol = terrasse(sol, f, x, z);
  return sol;
}
