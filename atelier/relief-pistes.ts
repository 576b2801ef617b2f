// What flattens the ground under the pistes, one row at a time.
import { worldMeters, wX, wZ } from '../commun/coordonnees';
import { reliefPistesTrace } from '../terrain/hauteurs/relief-pistes';
import { reliefPistesDeltaAuteur } from '../terrain/hauteurs/sol-couches';
import { demiVisible } from '../terrain/pistes/bord-piste-visible';
import { distanceAuxTraces } from '../terrain/pistes/distance';
import { largMax, type TracePiste } from '../terrain/pistes/pistes';
import { poseSol, type SolPartage } from './montagne';
import { horsReceptions, lisTremplins } from './receptions';
import { horsSauts } from './sauts';

/** Pixels a side, and metres of the greatest code. */
export const N = 4096;
export const AMPLITUDE = 32;

export interface TravailRelief {
  sol: SolPartage;
  pistes: TracePiste[];
  /** Signed codes of all pixels. */
  sortie: SharedArrayBuffer;
}

/** Answers what computes one row. */
export function creeLigneRelief({ sol, pistes, sortie }: TravailRelief): (j: number) => void {
  poseSol(sol);
  reliefPistesTrace(pistes);
  const codes = new Int16Array(sortie);
  // Farther out nothing changes; most of the mountain is skipped.
  const portee = demiVisible(largMax(pistes)) + 40;
  const pres = distanceAuxTraces(pistes, portee);
  // Jumps and landings are level by themselves, along lines of their own.
  const sauts = horsSauts();
  const receptions = horsReceptions(lisTremplins());
  return (j) => {
    if (j === 0 || j === N - 1) return;
    const v = (j + 0.5) / N;
    for (let i = 1; i < N - 1; i++) {
      const u = (i + 0.5) / N;
      const [x, z] = [wX(u), wZ(v)];
      if (pres(x, z) >= portee) continue;
      const delta = reliefPistesDeltaAuteur(u, v, worldMeters) * sauts(x, z) * receptions(x, z);
      codes[j * N + i] = Math.round((delta * 32767) / AMPLITUDE);
    }
  };
}
