// Which placed objects are buildings, and flat pads of ground under them. The baked ground is
// already level under every house, so the pads are off.
import { clampv } from '../../commun/calcul';
import { genre } from './genres';

export const PLATS_ACTIFS = false;

const RAMPE_M = 13;
/** The summit is flat: no pad nearer than this. */
const SOMMET_M = 40;
/** Flat part of the footprint. */
const COEUR = 0.7;

/** Pad of one building, in metres from the summit: flat core `rp`, outer radius `r`. */
export interface Plat {
  wx: number;
  wz: number;
  r: number;
  rp: number;
  h: number;
}

/** Whether a placed model is a building. */
export function estBatiment(type: unknown): boolean {
  return genre(type).batiment === true;
}

/** Whether someone lives there: smoke, a dog. */
export function estHabitation(type: unknown): boolean {
  return genre(type).habite === true;
}

/** Whether its windows are lit. */
export function estEclaire(type: unknown): boolean {
  return genre(type).eclaire === true;
}

/** Radii of the pad of a building whose longest side is `maxDimM` metres. */
export function platRayons(maxDimM: number): { rp: number; r: number; emprise: number } {
  const emprise = clampv(maxDimM * 0.75, 7, 18);
  const rp = COEUR * emprise;
  return { rp, r: rp + RAMPE_M, emprise };
}

export function platTropHaut(u: number, v: number, metres: number): boolean {
  return Math.hypot(u - 0.5, v - 0.5) * metres < SOMMET_M;
}

/** Ground height h at a point in metres from the summit, pulled level by the pads. */
export function platsSur(h: number, wx: number, wz: number, pads: readonly Plat[]): number {
  for (const p of pads) {
    const d = Math.hypot(wx - p.wx, wz - p.wz);
    if (d >= p.r) continue;
    const t = d <= p.rp ? 1 : 1 - (d - p.rp) / (p.r - p.rp);
    h += (p.h - h) * t * t * (3 - 2 * t);
  }
  return h;
}
