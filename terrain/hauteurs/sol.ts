// Baked ground: the whole mountain as one height image, laid on the stretch of the terrain mesh,
// dense in the play square. While it is loaded, a height costs one read instead of the recipe.

import { lerpv } from '../../commun/calcul';
import { muet } from '../../commun/muet';
import { bicubique } from './echantillon';
import { lecteur, litFiche } from './image-hauteurs';
import { reliefReady } from './relief';
import { reliefPistesCharge } from './relief-pistes';
import { reliefPistesCuitHas, reliefPistesCuitReady } from './relief-pistes-cuit';

export const SOL_PNG = './assets/img/Relief/sol.png';
export const SOL_META = './assets/img/Relief/sol.json';

/** How an image is laid out (metres; see `solMetres`) and the heights of its codes. */
export interface FicheSol {
  world: number;
  half: number;
  outer: number;
  core: number;
  expo: number;
  lo: number;
  hi: number;
  date?: unknown;
  /** What authors had sculpted when it was baked. */
  sculpts?: unknown;
}

const CLES = ['world', 'half', 'outer', 'core', 'expo', 'lo', 'hi'] as const;

let grille: Float32Array | null = null;
let n = 0;
let fiche: FicheSol | null = null;

export function solHas(): boolean {
  return grille !== null;
}

export function solMeta(): FicheSol | null {
  return fiche;
}

/** The grid itself, for who puts another in its place. */
export const solCuit = () => grille && fiche && { d: grille, n, fiche };

/** Metres from the summit to grid parameter in [-1, 1]. */
export function solParam(m: number, f: FicheSol): number {
  const a = Math.abs(m);
  if (a <= f.half) return (m / f.half) * f.core;
  const e = ((a - f.half) / (f.outer - f.half)) ** (1 / f.expo);
  return Math.sign(m) * lerpv(f.core, 1, e);
}

/** Grid parameter to metres from the summit. */
export function solMetres(p: number, f: FicheSol): number {
  const a = Math.abs(p);
  if (a <= f.core) return (p / f.core) * f.half;
  const e = (a - f.core) / (1 - f.core);
  return Math.sign(p) * lerpv(f.half, f.outer, e ** f.expo);
}

/** Baked height at a map point; 0 while there is none. */
export function solAt(u: number, v: number): number {
  if (!grille || !fiche) return 0;
  const demi = (n - 1) / 2;
  const x = (solParam((u - 0.5) * fiche.world, fiche) + 1) * demi;
  const y = (solParam((v - 0.5) * fiche.world, fiche) + 1) * demi;
  return bicubique(grille, n, x, y);
}

/** Installs a grid of heights as it is. Tools hand theirs to `solInjecte`, which can smooth it. */
export function solPose(d: Float32Array | null, cote: number, f: FicheSol): void {
  grille = d;
  n = cote;
  fiche = f;
}

/** Heights of 24-bit pixels, red first. */
export function decodeSol(px: Uint8ClampedArray, f: FicheSol): Float32Array {
  const pas = (f.hi - f.lo) / 16777215;
  const d = new Float32Array(px.length / 4);
  for (let k = 0; k < d.length; k++) {
    d[k] = f.lo + (px[4 * k] * 65536 + px[4 * k + 1] * 256 + px[4 * k + 2]) * pas;
  }
  return d;
}

const litSol = lecteur(decodeSol);

async function charge(): Promise<void> {
  if (typeof document === 'undefined') return;
  const f = await litFiche(SOL_META, CLES);
  if (!f) {
    console.log('[sol cuit] pas encore cuit → la montagne est calculée');
    return;
  }
  try {
    // The picture itself says how wide it is: `n` is there for people who read the file.
    const image = await litSol(`${SOL_PNG}?v=${f.date ?? ''}`, undefined, f);
    if (!image) throw new Error(`${SOL_PNG} introuvable → on repart sur le calcul`);
    solPose(image.d, image.n, f);
  } catch (e) {
    muet(e, 'sol cuit');
  }
}

let pret: Promise<void> | null = null;

async function chargeTout(): Promise<void> {
  await Promise.all([charge(), reliefPistesCuitReady()]);
  if (!solHas()) await reliefReady();
  else if (!reliefPistesCuitHas()) await reliefPistesCharge();
}

/**
 * Loads the baked ground and what flattens its pistes, or what the ground is worked out from, once;
 * never rejects.
 */
export function solReady(): Promise<void> {
  pret ??= chargeTout();
  return pret;
}
