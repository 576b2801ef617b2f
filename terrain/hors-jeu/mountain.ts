// The same mountain for tools that show or bake it: with far ranges and bake mode of their own,
// they read heights without disturbing a game that runs beside them.

import { worldMeters } from '../../commun/coordonnees';
import { pumptrackSur } from '../formes/pumptrack';
import { fnBossesAt } from '../formes/relief-fin';
import { FEATURES, genFeatures } from '../formes/terrain-features';
import { lointainDepuis, recetteSol } from '../hauteurs/recette';
import { retoucheAt } from '../hauteurs/retouche';
import { solAt, solHas } from '../hauteurs/sol';
import { solCouches } from '../hauteurs/sol-couches';
import { genPlacements, type placement, type Semis } from '../objets/decor-semis';

let lointain = lointainDepuis(undefined);
let cuisson = false;

/** Changes the far ranges; keys as in `Lointain`, unusable values are ignored. */
export function setMtnParams(p: unknown): void {
  lointain = lointainDepuis(p, lointain);
}

/** Bake mode: the recipe alone, without the layers that play adds at every read. */
export function setCuisson(v: boolean): void {
  cuisson = !!v;
}

/** Absolute height in metres; `sansSecteur` leaves sectors, rocks and pistes out of the recipe. */
export function elevAt(u: number, v: number, sansSecteur = false): number {
  let h: number;
  if (solHas() && !cuisson) {
    h = solCouches(solAt(u, v), retoucheAt(u, v), u, v, worldMeters);
  } else {
    h = recetteSol(u, v, lointain);
    if (!cuisson) {
      h += retoucheAt(u, v) + fnBossesAt(u, v, worldMeters);
      h = solCouches(h, 0, u, v, worldMeters, sansSecteur);
      h = pumptrackSur(h, u, v, worldMeters);
    }
  }
  return h > 0 ? h : 0;
}

/** Draws seeded decor on this mountain. */
export function genDecorPlacements(reglage: Semis): placement[] {
  return genPlacements(reglage, elevAt);
}

// Beside a game, its landforms are there already.
if (!FEATURES.length) genFeatures();
