// Pixels of the paint that marks a race on the snow. Rows run along the line and close without a
// seam; columns run across it.

import { clampv, lerpv, smooth } from '../../commun/calcul';
import { creeSuite } from '../../commun/hasard';

/** The blue dye of slalom courses. */
export const PEINTURE = [87, 210, 255];
/** Snow always shows through. */
const ALPHA_MAX = 0.94;

function hasard(x: number, y: number): number {
  let n = Math.imul(x + 17, 0x45d9f3b) ^ Math.imul(y + 31, 0x27d4eb2d) ^ 0x5f3759df;
  for (let i = 0; i < 2; i++) n = Math.imul(n ^ (n >>> 16), 0x45d9f3b);
  return ((n ^ (n >>> 16)) >>> 0) / 0xffffffff;
}

/** RGBA of a sprayed line: a grained core, a live edge, a few droplets beside it. */
export function pixelsPeintureCourse(
  largeur = 512,
  longueur = 128,
): Uint8ClampedArray<ArrayBuffer> {
  const pixels = new Uint8ClampedArray(largeur * longueur * 4);
  for (let y = 0; y < longueur; y++) {
    const p = (2 * Math.PI * y) / longueur;
    const bord = 0.025 * Math.sin(3 * p + 0.8) + 0.014 * Math.sin(7 * p + 2.1);
    const depot = 0.82 + 0.1 * Math.sin(2 * p + 1.4) + 0.05 * Math.sin(9 * p + 0.2);
    for (let x = 0; x < largeur; x++) {
      const u = x / (largeur - 1);
      const d = Math.abs(u - 0.5) * 2;
      const grain = hasard(x, y);
      const coeur = 1 - smooth(0.72 + bord, 1 + bord, d);
      let alpha = coeur * (depot + (grain - 0.5) * 0.18);
      if (coeur < 0.12 && d < 0.99 && hasard(3 * x + 5, 5 * y + 11) > 0.988) {
        alpha = Math.max(alpha, 0.26 + 0.38 * grain);
      }
      const lumiere = 0.88 + 0.17 * grain + 0.05 * Math.sin(5 * p + 11 * u);
      const i = (y * largeur + x) * 4;
      for (let c = 0; c < 3; c++) pixels[i + c] = PEINTURE[c] * lumiere;
      pixels[i + 3] = 255 * clampv(alpha, 0, ALPHA_MAX);
    }
  }
  return pixels;
}

const TABLE = 64;

/** RGBA of brushed orange paint, which authors hold against the blue. */
export function pixelsPeintureOrange(largeur = 64, longueur = 512): Uint8ClampedArray<ArrayBuffer> {
  const tire = creeSuite(20260731);
  const table = Float64Array.from({ length: TABLE * TABLE }, tire);
  const en = (i: number, j: number): number => table[(j % TABLE) * TABLE + (i % TABLE)];
  const bruit = (a: number, b: number): number => {
    const [x, y] = [a * TABLE, b * TABLE];
    const [i, j] = [Math.floor(x), Math.floor(y)];
    const [sx, sy] = [smooth(0, 1, x - i), smooth(0, 1, y - j)];
    const haut = lerpv(en(i, j), en(i + 1, j), sx);
    return lerpv(haut, lerpv(en(i, j + 1), en(i + 1, j + 1), sx), sy);
  };
  const pixels = new Uint8ClampedArray(largeur * longueur * 4);
  for (let y = 0; y < longueur; y++) {
    const v = y / (longueur - 1);
    const bord = (bruit(3.1 * v, 0.11) - 0.5) * 0.3;
    for (let x = 0; x < largeur; x++) {
      const u = x / (largeur - 1);
      const d = Math.abs(u - 0.5) * 2;
      let alpha = 1 - Math.max(0, d + bord) ** 2.2;
      alpha *= 0.72 + 0.28 * bruit(2.2 * u, 9 * v);
      alpha *= 0.8 + 0.2 * bruit(11 * u, 37 * v);
      if (bruit(1.7 * u + 3.3, 6.1 * v + 1.9) > 0.8) alpha *= 0.15;
      if (d > 0.85 && tire() > 0.986) alpha = Math.max(alpha, 0.55 + 0.4 * tire());
      const chaud = 0.85 + 0.15 * (1 - d);
      pixels.set([255, 150 * chaud, 70 * chaud, 242 * clampv(alpha, 0, 1)], (y * largeur + x) * 4);
    }
  }
  return pixels;
}
