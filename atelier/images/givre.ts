// Frost on the edges of the picture, as on a pane: ferns that grow inwards and leave the middle clear.
import { Resvg } from '@resvg/resvg-js';
import { nuage, tirage } from './bruit';
import { ecrisPng } from './png';

const L = 1920;
const H = 1080;
const FOUGERES = 84;

/** How near to the border a point is: 1 on it, 0 from the middle half on. */
function bord(x: number, y: number): number {
  const a = Math.abs(x / L - 0.5) * 2;
  const b = Math.abs(y / H - 0.5) * 2;
  return Math.max(0, (a ** 3 + b ** 3) ** (1 / 3) - 0.63) / 0.37;
}

/** Lines by their width in tenths of a pixel. */
type Traits = Map<number, string[]>;

function trait(traits: Traits, x: number, y: number, a: number, b: number, large: number): void {
  const cle = Math.max(5, Math.round(10 * large));
  const ligne = `M${x.toFixed(1)} ${y.toFixed(1)}L${a.toFixed(1)} ${b.toFixed(1)}`;
  const connus = traits.get(cle);
  if (connus) connus.push(ligne);
  else traits.set(cle, [ligne]);
}

/** A stem that bends as it grows, with needles on both sides, and needles on those. */
function fougere(
  traits: Traits,
  tire: () => number,
  x: number,
  y: number,
  cap: number,
  long: number,
  rang: number,
): void {
  const pas = [15, 8, 6][rang];
  const n = Math.floor(long / pas);
  const courbe = (tire() - 0.5) * 0.035;
  for (let i = 0; i < n; i++) {
    const reste = 1 - i / n;
    const a = x + pas * Math.cos(cap);
    const b = y + pas * Math.sin(cap);
    if (bord(a, b) <= 0.02) return;
    trait(traits, x, y, a, b, (3.4 - 1.1 * rang) * (0.35 + 0.65 * reste));
    [x, y] = [a, b];
    cap += courbe + (tire() - 0.5) * 0.05;
    if (rang === 2) continue;
    const aiguille = long * (rang ? 0.3 : 0.36) * Math.min(1, 0.25 + (3 * i) / n) * reste ** 0.7;
    for (const cote of [-1, 1]) {
      const l = aiguille * (0.7 + 0.5 * tire());
      if (l > 7) fougere(traits, tire, x, y, cap + cote * 1.02, l, rang + 1);
    }
  }
}

export function givre(): Uint8Array {
  const traits: Traits = new Map();
  const tire = tirage(17);
  for (let k = 0; k < FOUGERES; k++) {
    // Evenly along the four borders.
    const m = (2 * (L + H) * (k + tire())) / FOUGERES;
    const [x, y] =
      m < L ? [m, 0] : m < L + H ? [L, m - L] : m < 2 * L + H ? [m - L - H, H] : [0, m - 2 * L - H];
    const cap = Math.atan2(H / 2 - y, L / 2 - x) + (tire() - 0.5) * 1.5;
    fougere(traits, tire, x, y, cap, 110 + 330 * tire() ** 2, 0);
  }
  const lignes = [...traits].map(
    ([large, d]) => `<path stroke-width="${large / 10}" d="${d.join('')}"/>`,
  );
  const { pixels } = new Resvg(
    `<svg xmlns="http://www.w3.org/2000/svg" width="${L}" height="${H}"><g stroke="#fff" stroke-linecap="round" fill="none">${lignes.join('')}</g></svg>`,
  ).render();
  const px = new Uint8Array(2 * L * H);
  for (let y = 0; y < H; y++) {
    for (let x = 0; x < L; x++) {
      const k = y * L + x;
      const pres = bord(x, y);
      if (pres <= 0) continue;
      // Thin ice between the ferns.
      const voile = 0.5 * Math.min(0.9, pres) ** 2 * (0.2 + 1.1 * nuage(x / 130, y / 130, 3, 3));
      const cristal = (pixels[4 * k + 3] / 255) * Math.min(1, 2.4 * pres);
      const a = 1 - (1 - voile) * (1 - 0.72 * cristal);
      px[2 * k] = 255;
      // Steps of four compress to half and can't be seen.
      px[2 * k + 1] = Math.min(255, 4 * Math.round((255 * a) / 4));
    }
  }
  return ecrisPng(px, L, 2);
}
