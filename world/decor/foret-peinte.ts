// The painted forest: a mask whose red plants trees and whose green clears them; green wins. It
// holds an intention for each pixel, not trees: these are drawn from a fixed seed. Only its blue is a
// tree by itself, and says how tall.
import { clampv, lerpv } from '../../commun/calcul';
import { litPixels } from '../../terrain/hauteurs/image-hauteurs';
import { creeTirage } from '../../terrain/hauteurs/noise';
import type { placement } from '../../terrain/objets/decor-semis';

export const FOR_SRC = './assets/img/Relief/foret.png';
/** Pixels a side, metres of one, and trees a hectare at full red. */
export const FOR_N = 1024;
export const FOR_MAILLE_M = 5000 / FOR_N;
export const FOR_TIGES_HA = 204;
/** Steps of blue for a metre of height. */
export const FOR_DM = 10;

const ROUGE_MIN = 8;
const VERT_COUPE = 128;
/**
 * Green of a clearing that is younger than its wood: trees are sown there as before, and felled once all
 * stand. Fuller green sows nothing, which moves thousands of trees elsewhere.
 */
export const FOR_ABATTU = 200;

interface Masque {
  n: number;
  add: Uint8Array;
  cut: Uint8Array;
  geants: Uint8Array;
}

let masque: Masque | null = null;

function vide(n = FOR_N): Masque {
  const canal = (): Uint8Array => new Uint8Array(n * n);
  return { n, add: canal(), cut: canal(), geants: canal() };
}

async function charge(): Promise<Masque> {
  try {
    const image = await litPixels(`${FOR_SRC}?v=${Date.now()}`, FOR_N);
    if (!image) return vide();
    const { n, d } = image;
    const lu = vide(n);
    for (let k = 0; k < n * n; k++) {
      lu.add[k] = d[4 * k];
      lu.cut[k] = d[4 * k + 1];
      lu.geants[k] = d[4 * k + 2];
    }
    const compte = (g: Uint8Array): number => g.reduce((s, o) => s + +(o > 0), 0);
    console.log(
      `[forêt peinte] ${n}×${n} · ${compte(lu.add)} pixels plantés · ${compte(lu.cut)} pixels déboisés`,
    );
    return lu;
  } catch (e) {
    console.warn('[forêt peinte] lecture impossible', e);
    return vide();
  }
}

let pret: Promise<void> | null = null;

/** Loads the mask once, or an empty one. Await it before trees are seeded; never rejects. */
export function foretReady(): Promise<void> {
  pret ??= charge().then((lu) => {
    masque ??= lu;
  });
  return pret;
}

/** Calls back when the mask stands. */
export function foretLoad(fini?: () => void): void {
  if (masque) fini?.();
  else void foretReady().then(fini);
}

function pixel(c: number, n: number): number {
  return clampv(Math.floor(c * n), 0, n - 1);
}

/** Whether seeded trees are cleared here; `vert`: by more than this much green. */
export function foretCoupe(u: number, v: number, vert = VERT_COUPE): boolean {
  if (!masque) return false;
  const { n, cut } = masque;
  return cut[pixel(v, n) * n + pixel(u, n)] > vert;
}

/** The trees of the painted woods: the same at every start. */
export function foretPlacements(minH: number, maxH: number, seed: number): placement[] {
  const liste: placement[] = [];
  if (!masque) return liste;
  const { n, add, cut } = masque;
  const alea = creeTirage(Math.trunc(seed) || 4242);
  const parPixel = (FOR_TIGES_HA / 10000) * FOR_MAILLE_M ** 2;
  for (let k = 0; k < n * n; k++) {
    if (add[k] < ROUGE_MIN || cut[k] > FOR_ABATTU) continue;
    // At most one tree a pixel, with the right mean over many.
    if (alea() >= (parPixel * add[k]) / 255) continue;
    const u = ((k % n) + alea()) / n;
    const v = (Math.floor(k / n) + alea()) / n;
    const h = lerpv(minH, maxH, alea());
    liste.push({ u, v, h, rotY: alea() * 2 * Math.PI });
  }
  return liste;
}

/** The tall trees that stand by themselves. */
export function foretGeants(seed: number): placement[] {
  if (!masque) return [];
  const { n, cut, geants } = masque;
  const alea = creeTirage(seed);
  const liste: placement[] = [];
  for (let k = 0; k < n * n; k++) {
    if (!geants[k] || cut[k] > VERT_COUPE) continue;
    const [u, v] = [((k % n) + 0.5) / n, (Math.floor(k / n) + 0.5) / n];
    liste.push({ u, v, h: geants[k] / FOR_DM, rotY: alea() * 2 * Math.PI });
  }
  return liste;
}

/** The live grids, for the map editor to write into. */
export function foretCanaux(): Masque | null {
  return masque;
}

/** One dab of the editor's brush; gives the pixels that it visited, bounds included. */
export function foretPinceau(
  u: number,
  v: number,
  rayonUV: number,
  canal: 'add' | 'cut',
  force: number,
): { i0: number; j0: number; i1: number; j1: number } {
  masque ??= vide();
  const { n } = masque;
  const peint = masque[canal];
  const autre = masque[canal === 'cut' ? 'add' : 'cut'];
  const r = rayonUV * n;
  const bornes = {
    i0: Math.max(0, Math.floor(u * n - r)),
    j0: Math.max(0, Math.floor(v * n - r)),
    i1: Math.min(n - 1, Math.ceil(u * n + r)),
    j1: Math.min(n - 1, Math.ceil(v * n + r)),
  };
  for (let j = bornes.j0; j <= bornes.j1; j++) {
    for (let i = bornes.i0; i <= bornes.i1; i++) {
      const t = 1 - Math.hypot(i + 0.5 - u * n, j + 0.5 - v * n) / r;
      if (!(t > 0)) continue;
      const k = j * n + i;
      const dose = force * t * t * (3 - 2 * t);
      peint[k] = clampv(peint[k] + dose, 0, 255);
      if (force > 0) autre[k] = Math.max(0, autre[k] - dose);
    }
  }
  return bornes;
}

/** The mask as a PNG in a data address. */
export function foretEncode(): string {
  masque ??= vide();
  const { n, add, cut, geants } = masque;
  const toile = document.createElement('canvas');
  toile.width = toile.height = n;
  const pinceau = toile.getContext('2d')!;
  const image = pinceau.createImageData(n, n);
  for (let k = 0; k < n * n; k++) image.data.set([add[k], cut[k], geants[k], 255], 4 * k);
  pinceau.putImageData(image, 0, 0);
  return toile.toDataURL('image/png');
}
