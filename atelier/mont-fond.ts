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
  let somme = 0;
  let ampleur = 0.56;
  let poids = 1;
  for (let f = 1 / 2700; f < 1 / 280; f *= 2.1) {
    const pli = Math.max(0, 1 - 1.9 * Math.abs(pnoise(x * f + 3.1, z * f - 7.7)));
    somme += ampleur * poids * pli * pli;
    poids = Math.min(1, pli * pli * 1.8);
    ampleur *= 0.52;
  }
  return somme;
}

/** A crest at R 4,200 whose back falls away. */
function crete(R: number, angle: number): number {
  const long = R < 4200 ? doux((R - 3000) / 1200) : 1 - 0.75 * doux((R - 4200) / 1400);
  let h = 0;
  for (const a of CRETES) {
    const d = Math.atan2(Math.sin(angle - a), Math.cos(angle - a)) / 0.2;
    h = Math.max(h, Math.exp(-d * d));
  }
  return h * long;
}

/** Heights of the horizon in metres, row by row from the smallest z. */
export function montFond(): Float32Array {
  const d = new Float32Array(N * N);
  for (let j = 0; j < N; j++) {
    const z = ((2 * j) / (N - 1) - 1) * PORTEE;
    for (let i = 0; i < N; i++) {
      const x = ((2 * i) / (N - 1) - 1) * PORTEE;
      const R = Math.hypot(x, z);
      const monte = doux((R - 2900) / 2600);
      if (monte <= 0) continue;
      const rond = recetteSol(x / worldMeters + 0.5, z / worldMeters + 0.5, LOINTAIN);
      const pics = aretes(x, z);
      const loin = monte * (1.05 * rond + 620 * pics);
      const proche = crete(R, Math.atan2(z, x)) * (680 + 420 * pics);
      d[j * N + i] = Math.max(loin, proche);
    }
  }
  return d;
}
