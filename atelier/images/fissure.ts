// A crack in the snow, seen from above: 15 m of one thin, torn line.
import { clampv } from '../../commun/calcul';
import { bruit, nuage } from './bruit';
import { ecrisPng } from './png';

const L = 2048;
const H = 200;
/** Pixels by which it wanders, and over which its edges fade. */
const ECART = 70;
const BORD = 1.3;

/** Straight pieces of about `pas` pixels, up to `ecart` from the middle: torn, not drawn. */
function brisee(x: number, pas: number, ecart: number, graine: number): number {
  const i = Math.floor(x / pas);
  const coin = (k: number): [x: number, y: number] => [
    pas * (k + 0.8 * (bruit(1.7 * k, 0.5, graine + 1) - 0.5)),
    ecart * (bruit(1.7 * k, 0.5, graine) - 0.5),
  ];
  const k = x < coin(i)[0] ? i - 1 : x < coin(i + 1)[0] ? i : i + 1;
  const [[xa, ya], [xb, yb]] = [coin(k), coin(k + 1)];
  return ya + ((yb - ya) * (x - xa)) / (xb - xa);
}

/** Height of the line in pixels. */
function ligne(x: number): number {
  const large = nuage(x / 420, 0, 2, 3) - 0.5;
  return H / 2 + ECART * large + brisee(x, 70, 26, 9) + brisee(x, 17, 5, 29);
}

export function fissure(): Uint8Array {
  const pixels = new Uint8Array(2 * L * H);
  for (let x = 0; x < L; x++) {
    const milieu = ligne(x);
    const pente = ligne(x + 1) - milieu;
    // Its ends close.
    const bout = Math.min(1, x / 90, (L - 1 - x) / 90);
    const demi = 0.5 * (0.8 + 3.6 * nuage(x / 60, 4, 2, 17)) * Math.sqrt(bout);
    for (let y = 0; y < H; y++) {
      const d = Math.abs(y - milieu) / Math.hypot(1, pente);
      const a = clampv((demi + BORD - d) / BORD, 0, 1);
      pixels[2 * (y * L + x) + 1] = Math.round(255 * a * a * (3 - 2 * a));
    }
  }
  return ecrisPng(pixels, L, 2);
}
