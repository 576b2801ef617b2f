// Is there ice at this point? Asked in every step: one cell is read, not all plates.
import { smooth } from '../../commun/calcul';
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { facteurGlace, type PlaqueGlace } from './glace-facteur';

export const reglages = {
  /** Off, the mountain has no ice: not to ride on, to hear or to see. */
  ENABLE_ICE: true,
};

/** Side of a cell in metres. */
const ICE_CELL = 128;
/** How far ice shows, in radii of its plate. */
export const GLACE_PORTEE = 1.15;

/** Every plate of the mountain; written by `glacePosee` alone. */
export const iceData: PlaqueGlace[] = [];

const cases = new Map<number, PlaqueGlace[]>();
const AUCUNE: readonly PlaqueGlace[] = [];

const rang = (m: number): number => Math.floor(m / ICE_CELL);
const cle = (i: number, j: number): number => i * 1000 + j;

/** Replaces the plates of the mountain. */
export function glacePosee(plaques: readonly PlaqueGlace[]): void {
  iceData.length = 0;
  iceData.push(...plaques);
  cases.clear();
  for (const p of iceData) {
    const r = p.rad * GLACE_PORTEE;
    for (let i = rang(wX(p.u) - r); i <= rang(wX(p.u) + r); i++) {
      for (let j = rang(wZ(p.v) - r); j <= rang(wZ(p.v) + r); j++) {
        const voisines = cases.get(cle(i, j));
        if (voisines) voisines.push(p);
        else cases.set(cle(i, j), [p]);
      }
    }
  }
}

/** 0 on snow, 1 on the middle of an ice plate. */
export function iceFactorAt(u: number, v: number): number {
  if (!reglages.ENABLE_ICE) return 0;
  const plaques = cases.get(cle(rang(wX(u)), rang(wZ(v)))) ?? AUCUNE;
  return facteurGlace(plaques, u, v, worldMeters);
}

/** Share of bare ice as drawn, 0 to 1: it reaches nearly to the rim, where the plate hardly slips yet. */
export function glaceNue(u: number, v: number): number {
  return smooth(0, 0.1, iceFactorAt(u, v));
}
