// The mountains on the horizon: ridges over the smooth ranges of the recipe, a low valley behind
// the villages, and five crests that stand before a lower land, where far villages glow.

import { worldMeters } from '../commun/coordonnees';
import { pnoise } from '../terrain/hauteurs/noise';
import { LOINTAIN, recetteSol } from '../terrain/hauteurs/recette';
import { doux } from './relief';

/** Side of the image, and half of the square that it covers. */
const N = 1280;
export const PORTEE = 17480;

/** Directions of the glowing villages. */
const CRETES = [0.7, 1.9, 3.1, 4.4, 5.6];

/** Sharp ridges between 0 and 1; small ones grow only on the flanks of large ones. */
function aretes(x: number, z: number): number {
  // The bend keeps crests from running straight.
  const bx = x + 420 * pnoise(x / 1500 + 5.5, z / 1500);
  const bz = z + 420 * pnoise(x / 1500, z / 1500 - 8.2);
  let somme = 0;
  let ampleur = 0.55;
  let poids = 1;
  for (let f = 1 / 2300; f < 1 / 250; f *= 2.05) {
    const pli = Math.max(0, 1 - 1.85 * Math.abs(pnoise(bx * f + 3.1, bz * f - 7.7)));
    somme += ampleur * poids * pli * pli;
    poids = Math.min(1, pli * pli * 1.7);
    ampleur *= 0.55;
  }
  return somme;
}

/** Share of a crest that a point belongs to: long across the view, short along it. */
function crete(x: number, z: number): number {
  let part = 0;
  for (const a of CRETES) {
    const loin = x * Math.cos(a) + z * Math.sin(a) - 4250;
    const cote = z * Math.cos(a) - x * Math.sin(a);
    part = Math.max(part, Math.exp(-((loin / 640) ** 2) - (cote / 1150) ** 2));
  }
  return part;
}

/** Heights of the horizon in metres, row by row from the smallest z. */
export function montFond(): Float32Array {
  const d = new Float32Array(N * N);
  for (let j = 0; j < N; j++) {
    const z = ((2 * j) / (N - 1) - 1) * PORTEE;
    for (let i = 0; i < N; i++) {
      const x = ((2 * i) / (N - 1) - 1) * PORTEE;
      const R = Math.hypot(x, z);
      // The valley is no circle.
      const monte = doux((R - 3050 - 700 * pnoise(x / 2600 + 1.7, z / 2600 + 9.9)) / 2100);
      if (R <= 2900 || monte <= 0) continue;
      const rond = recetteSol(x / worldMeters + 0.5, z / worldMeters + 0.5, LOINTAIN);
      const pics = aretes(x, z);
      const proche = crete(x, z) * (430 + 420 * pics) * doux((R - 2900) / 900);
      d[j * N + i] = monte * (1.05 * rond + 900 * pics) + proche;
    }
  }
  return d;
}
