// A ground that a tool hands in, smoothed if the tool asks for it. The game's own is baked smooth: each
// smoothing more would lower the mountain a little.

import { clampv } from '../../commun/calcul';
import { type FicheSol, solPose } from '../hauteurs/sol';

/** Width of the smoothing in metres. */
let largeur = 0;

/**
 * For the grounds handed in from now on; anything but a width smooths nothing. Waiting: no tool asks for
 * it.
 */
export function setSolLissage(m: unknown): void {
  largeur = Math.max(0, Number(m) || 0);
}

/** Weights of a bell of `sigma` pixels, which sum up to 1. */
function cloche(sigma: number): number[] {
  const r = Math.max(1, Math.ceil(2.5 * sigma));
  const poids = Array.from({ length: 2 * r + 1 }, (_, k) =>
    Math.exp(-((k - r) ** 2) / (2 * sigma ** 2)),
  );
  const somme = poids.reduce((a, b) => a + b);
  return poids.map((p) => p / somme);
}

/** Smooths along lines of `n` points that lie `pas` apart and start `saut` apart. */
function passe(d: Float32Array, n: number, poids: number[], pas: number, saut: number) {
  const r = (poids.length - 1) / 2;
  const lisse = new Float32Array(d.length);
  for (let ligne = 0; ligne < n; ligne++) {
    for (let i = 0; i < n; i++) {
      let h = 0;
      for (let k = -r; k <= r; k++) {
        h += poids[k + r] * d[ligne * saut + clampv(i + k, 0, n - 1) * pas];
      }
      lisse[ligne * saut + i * pas] = h;
    }
  }
  return lisse;
}

/** The grid smoothed, or itself when there is nothing to do. */
export function solLisse(d: Float32Array, n: number, f: FicheSol): Float32Array {
  if (!largeur) return d;
  const debut = performance.now();
  const pixel = f.world / (f.core * n);
  const poids = cloche(largeur / pixel);
  const lisse = passe(passe(d, n, poids, 1, n), n, poids, n, 1);
  console.log(
    `[sol cuit] lissé à ${largeur} m (${poids.length} points, ${pixel.toFixed(2)} m/px) en ${Math.round(performance.now() - debut)} ms`,
  );
  return lisse;
}

/** Puts a tool's ground in the place of the baked one; null takes it away. */
export function solInjecte(d: Float32Array | null, n: number, f: FicheSol): void {
  solPose(d && solLisse(d, n, f), n, f);
}
