// The pumptrack: a straight run of bumps down one flank. This file says where it lies, levels
// the ground under it and seats its bumps end to end.

import { doux } from '../../commun/calcul';
import { enCarte, wX, wZ } from '../../commun/coordonnees';

export const ENABLE_PUMPTRACK = true;

const CAP = (292 * Math.PI) / 180;
const DX = Math.cos(CAP);
const DZ = Math.sin(CAP);
const PX = -DZ;
const PZ = DX;

/** Distance from the summit at which the run starts, its length and width, in metres. */
export const PT_D0 = 965;
export const PT_LONG = 1385;
export const PT_LARGE = 20;
/** Fades of the levelled ground, beside the run and beyond its ends. */
export const PT_FONDU = 15;
export const PT_FONDU_L = 30;
/** Depth of the skirt under the ends of the bump models, and how much deeper they sit. */
export const PT_JUPE = 0.1;
export const PT_MARGE = 0.05;

const PAS_M = 10;
/** Readings on each side that one height of the profile averages. */
const LISSE = 3;
const N = Math.round(PT_LONG / PAS_M);

export interface BossePumptrack {
  cle: string;
  /** Length of the module along its axis, and height of its crest. */
  onde: number;
  haut: number;
}

/** Longer bumps hold the sled at higher speed: no one takes off on them before 104 km/h. */
export const PT_BOSSES: readonly BossePumptrack[] = [
  { cle: 'e', onde: 34, haut: 1.3 },
  { cle: 'a', onde: 42, haut: 2.0 },
  { cle: 'b', onde: 42, haut: 2.4 },
  { cle: 'c', onde: 52, haut: 2.4 },
  { cle: 'd', onde: 52, haut: 2.9 },
  { cle: 'f', onde: 70, haut: 3.6 },
  { cle: 'g', onde: 60, haut: 1.6 },
];

type Hauteur = (u: number, v: number) => number;

let hauteur: Hauteur | null = null;
let monde = 5000;
let profil: Float64Array | null = null;
/** The profile reads the ground through the function that calls this layer. */
let enCalcul = false;

/** Hands over the height function from which the run takes its profile. */
export function pumptrackInjecte(H: Hauteur, metres?: number): void {
  hauteur = H;
  monde = metres || 5000;
  profil = null;
}

/** Point of the axis t metres from the start. */
export function pumptrackPoint(t: number): { x: number; z: number } {
  return { x: (PT_D0 + t) * DX, z: (PT_D0 + t) * DZ };
}

/** Metres along the run from its start, and across it, of a point in metres from the summit. */
export function pumptrackLocal(x: number, z: number): { t: number; s: number } {
  return { t: x * DX + z * DZ - PT_D0, s: x * PX + z * PZ };
}

export function pumptrackAxe() {
  const { x: ax, z: az } = pumptrackPoint(0);
  return {
    ax,
    az,
    dx: DX,
    dz: DZ,
    px: PX,
    pz: PZ,
    longueur: PT_LONG,
    demi: PT_LARGE / 2,
    fondu: PT_FONDU,
  };
}

function batisProfil(H: Hauteur): Float64Array {
  enCalcul = true;
  try {
    const lus = new Float64Array(N + 1 + 2 * LISSE);
    for (let k = 0; k < lus.length; k++) {
      const { x, z } = pumptrackPoint((k - LISSE) * PAS_M);
      lus[k] = H(enCarte(x, monde), enCarte(z, monde));
    }
    const p = new Float64Array(N + 1);
    for (let k = 0; k <= N; k++) {
      let somme = 0;
      for (let i = 0; i <= 2 * LISSE; i++) somme += lus[k + i];
      p[k] = somme / (2 * LISSE + 1);
    }
    return p;
  } finally {
    enCalcul = false;
  }
}

/** Height of the run; beyond its ends it goes on at the slope of its last 50 m. */
function _cibleEn(p: Float64Array, t: number): number {
  if (t < 0) return p[0] + ((p[5] - p[0]) / 50) * t;
  const fin = N * PAS_M;
  if (t > fin) return p[N] + ((p[N] - p[N - 5]) / 50) * (t - fin);
  const i = Math.min(Math.floor(t / PAS_M), N - 1);
  const x = t / PAS_M - i;
  const a = p[i > 0 ? i - 1 : 0];
  const b = p[i];
  const c = p[i + 1];
  const d = p[i + 2 <= N ? i + 2 : N];
  return b + 0.5 * x * (c - a + x * (2 * a - 5 * b + 4 * c - d + x * (3 * (b - c) + d - a)));
}

/** Ground layer: levels the band of the run across the flank. */
export function pumptrackSur(h: number, u: number, v: number, metres?: number): number {
  if (!ENABLE_PUMPTRACK || enCalcul || !hauteur) return h;
  const W = metres || monde;
  const x = wX(u, W);
  const z = wZ(v, W);
  const t = x * DX + z * DZ - PT_D0;
  if (t < -PT_FONDU_L || t > PT_LONG + PT_FONDU_L) return h;
  const s = Math.abs(x * PX + z * PZ);
  const demi = PT_LARGE / 2;
  if (s > demi + PT_FONDU) return h;
  profil ??= batisProfil(hauteur);
  let w = s <= demi ? 1 : 1 - doux((s - demi) / PT_FONDU);
  if (t < 0) w *= 1 - doux(-t / PT_FONDU_L);
  else if (t > PT_LONG) w *= 1 - doux((t - PT_LONG) / PT_FONDU_L);
  return w <= 0 ? h : h * (1 - w) + _cibleEn(profil, t) * w;
}

const NOM_BOSSE = /pumptrack-([a-z])\.glb$/i;

export function estBossePumptrack(type: unknown): boolean {
  return typeof type === 'string' && NOM_BOSSE.test(type);
}

/** Size of a bump model, when its letter has one. */
export function pumptrackBosse(type: unknown): BossePumptrack | undefined {
  const cle = typeof type === 'string' ? NOM_BOSSE.exec(type)?.[1].toLowerCase() : undefined;
  return PT_BOSSES.find((b) => b.cle === cle);
}

/** How a straight module sits: height at its centre, pitch, burial, half of its footprint. */
export interface Calage {
  mH: number;
  sA: number;
  sink: number;
  demiH: number;
}

/**
 * Seats a module of half-length `demi` on the chord between its ends, so that each end touches
 * the snow and neighbours meet. `sol(d)` is the ground d metres along its axis.
 */
export function pumptrackCalage(sol: (d: number) => number, demi: number): Calage {
  const sink = PT_JUPE + PT_MARGE;
  if (!(demi > 1e-6)) return { mH: sol(0), sA: 0, sink, demiH: 0 };
  let d = demi;
  let a = (sol(d) - sol(-d)) / (2 * d);
  for (let k = 0; k < 2; k++) {
    d = demi / Math.sqrt(1 + a * a);
    a = (sol(d) - sol(-d)) / (2 * d);
  }
  d = demi / Math.sqrt(1 + a * a);
  return { mH: (sol(d) + sol(-d)) / 2, sA: a, sink, demiH: d };
}
