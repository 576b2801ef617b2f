// What flattens the pistes across their width, read from an image of signed offsets.

import { muet } from '../../commun/muet';
import { bicubique } from './echantillon';
import { lecteur, litFiche } from './image-hauteurs';

export const RELIEF_PISTES_CUIT_PNG = './assets/img/Relief/relief-pistes-cuit.png';
export const RELIEF_PISTES_CUIT_META = './assets/img/Relief/relief-pistes-cuit.json';

/** Kept as written, half the memory of metres: the image has 4,096 pixels a side. */
let grille: Int16Array | null = null;
let n = 0;
let pas = 0;

export function reliefPistesCuitHas(): boolean {
  return grille !== null;
}

/** Offset in metres at a map point; 0 away from the pistes. */
export function reliefPistesCuitAt(u: number, v: number): number {
  return grille ? bicubique(grille, n, u * n - 0.5, v * n - 0.5) * pas : 0;
}

/** Installs a grid; `amp` is the offset in metres of the value 32,767. */
export function reliefPistesCuitInjecte(d: Int16Array | null, cote: number, amp: number): void {
  grille = d;
  n = cote;
  pas = Number.isFinite(amp) ? amp / 32767 : 0;
}

const litDecalages = lecteur((px) => {
  const d = new Int16Array(px.length / 4);
  for (let k = 0; k < d.length; k++) d[k] = px[4 * k] * 256 + px[4 * k + 1] - 32768;
  return d;
});

async function charge(): Promise<void> {
  if (typeof document === 'undefined') return;
  try {
    const f = await litFiche(RELIEF_PISTES_CUIT_META, ['n', 'amp']);
    if (!f || !(f.amp > 0)) throw new Error('fiche absente ou invalide');
    const image = await litDecalages(`${RELIEF_PISTES_CUIT_PNG}?v=${f.date ?? ''}`, f.n);
    if (!image) throw new Error('image absente');
    reliefPistesCuitInjecte(image.d, image.n, f.amp);
  } catch (e) {
    muet(e, 'relief des pistes');
  }
}

let pret: Promise<void> | null = null;

/** Loads the pair once; never rejects. */
export function reliefPistesCuitReady(): Promise<void> {
  pret ??= charge();
  return pret;
}
