// Bare ice for the plates of the mountain: blue depth, white cracks, trapped bubbles. Four pictures of
// one surface, on a tile that joins on all sides and covers 12 m.
import sharp from 'sharp';
import { lerpv, smooth } from '../../commun/calcul';
import { nuage, tirage } from './bruit';

const N = 1024;

type Pixel = [r: number, v: number, b: number];

/** One draw for each of `n` x `n` cells, that every tile repeats. */
function tirages(n: number, graine: number): (i: number, j: number) => number {
  const t = tirage(graine);
  const table = Float32Array.from({ length: n * n }, t);
  return (i, j) => table[((j + n) % n) * n + ((i + n) % n)];
}

/** Distance to the nearest crack between cells, in cells: `n` cells across the tile. */
function fissures(n: number, graine: number): (x: number, y: number) => number {
  const [ax, ay] = [tirages(n, graine), tirages(n, graine + 1)];
  return (x, y) => {
    const ci = Math.floor(x * n);
    const cj = Math.floor(y * n);
    let d1 = 9;
    let d2 = 9;
    for (let j = cj - 1; j <= cj + 1; j++) {
      for (let i = ci - 1; i <= ci + 1; i++) {
        const dx = i + 0.1 + 0.8 * ax(i, j) - x * n;
        const dy = j + 0.1 + 0.8 * ay(i, j) - y * n;
        const d = Math.sqrt(dx * dx + dy * dy);
        if (d < d1) {
          d2 = d1;
          d1 = d;
        } else if (d < d2) d2 = d;
      }
    }
    return d2 - d1;
  };
}

/** Bubbles frozen near the surface, 0 to 1; one cell in five holds one. */
function bulles(n: number, graine: number): (x: number, y: number) => number {
  const [la, ax, ay] = [0, 1, 2].map((k) => tirages(n, graine + k));
  return (x, y) => {
    const i = Math.floor(x * n);
    const j = Math.floor(y * n);
    const r = 0.35 * (5 * la(i, j) - 4);
    if (r <= 0) return 0;
    const d = Math.hypot(x * n - i - 0.4 - 0.2 * ax(i, j), y * n - j - 0.4 - 0.2 * ay(i, j));
    return Math.sqrt(Math.max(0, 1 - d / r));
  };
}

interface Surface {
  /** White of cracks and bubbles, clear depth between them, height. */
  blanc: Float32Array;
  fond: Float32Array;
  haut: Float32Array;
}

function surface(): Surface {
  const [blanc, fond, haut] = [0, 1, 2].map(() => new Float32Array(N * N));
  const [grandes, fines, bulle] = [fissures(5, 11), fissures(13, 31), bulles(90, 21)];
  for (let j = 0; j < N; j++) {
    for (let i = 0; i < N; i++) {
      const [x, y] = [i / N, j / N];
      const k = j * N + i;
      // Cracks run straight, then break aside.
      const px = x + 0.05 * (nuage(8 * x, 8 * y, 3, 1, 8) - 0.5);
      const py = y + 0.05 * (nuage(8 * x, 8 * y, 3, 5, 8) - 0.5);
      const large = grandes(px, py);
      const fine = fines(px, py);
      const voile = nuage(5 * x, 5 * y, 4, 41, 5);
      const rompue = smooth(0.42, 0.6, nuage(6 * x, 6 * y, 2, 51, 6));
      const trait = 1 - smooth(0.012, 0.05, large);
      const cheveu = (1 - smooth(0.015, 0.06, fine)) * rompue;
      // Broken ice shines white beside its crack.
      const eclat = 0.45 * (1 - smooth(0, 0.32, large)) * smooth(0.45, 0.7, voile);
      const b = 0.7 * bulle(x, y) * smooth(0.5, 0.62, nuage(7 * x, 7 * y, 2, 61, 7));
      blanc[k] = Math.min(1, Math.max(trait, 0.75 * cheveu, b) + eclat);
      fond[k] = smooth(0.3, 0.72, voile);
      haut[k] = 0.5 * nuage(9 * x, 9 * y, 3, 71, 9) - 0.06 * trait - 0.03 * cheveu;
    }
  }
  return { blanc, fond, haut };
}

const PROFOND: Pixel = [38, 84, 128];
const CLAIR: Pixel = [118, 172, 210];
const BLANC: Pixel = [232, 244, 255];

const melange = (a: Pixel, b: Pixel, t: number): Pixel =>
  a.map((c, k) => lerpv(c, b[k], t)) as Pixel;

/** Slope of the surface along one axis, in the picture's pixels; the tile joins on all sides. */
function pente({ haut }: Surface, k: number, long: boolean): number {
  const [i, j] = [k % N, Math.floor(k / N)];
  const lis = (s: number): number =>
    long ? haut[((j + s + N) % N) * N + i] : haut[j * N + ((i + s + N) % N)];
  return 9 * (lis(1) - lis(-1));
}

const gris = (part: number): Pixel => [255 * part, 255 * part, 255 * part];

/** What each picture shows of the surface at pixel `k`, by the end of its file's name. */
export const GLACE: Record<string, (s: Surface, k: number) => Pixel> = {
  COLOR: ({ fond, blanc }, k) => melange(melange(PROFOND, CLAIR, fond[k]), BLANC, blanc[k]),
  NORM: (s, k) => {
    const [x, y] = [-pente(s, k, false), -pente(s, k, true)];
    const l = 127.5 / Math.hypot(x, y, 1);
    return [127.5 + x * l, 127.5 + y * l, 127.5 + l];
  },
  // Polished by the wind between the cracks, never a mirror: the moon would turn it white.
  ROUGH: ({ fond, blanc }, k) => gris(0.44 + 0.16 * fond[k] + 0.3 * blanc[k]),
  OCC: ({ fond, blanc }, k) => gris(0.62 + 0.3 * fond[k] + 0.08 * blanc[k]),
};

let connue: Surface | null = null;

/** One of the pictures, as a JPEG file. */
export async function glace(nom: string): Promise<Uint8Array> {
  connue ??= surface();
  const px = new Uint8ClampedArray(3 * N * N);
  for (let k = 0; k < N * N; k++) px.set(GLACE[nom](connue, k), 3 * k);
  return sharp(px, { raw: { width: N, height: N, channels: 3 } })
    .jpeg({ quality: 88 })
    .toBuffer();
}
