// Mountains on the horizon, read from one image. They only ever raise the ground, beyond the
// play square.

import { muet } from '../../commun/muet';
import { bicubique } from './echantillon';
import { litFiche, litHauteurs } from './image-hauteurs';

export const MF_PNG = './assets/img/Relief/mont-fond.png';
export const MF_META = './assets/img/Relief/mont-fond.json';

let grille: Float32Array | null = null;
let n = 0;
/** Half the side of the square that the image covers, in metres. */
let portee = 0;

export function montFondHas(): boolean {
  return grille !== null;
}

/** Height at x, z metres from the summit; 0 outside the image. */
export function montFondAt(x: number, z: number): number {
  if (!grille || Math.abs(x) > portee || Math.abs(z) > portee) return 0;
  const demi = (n - 1) / 2;
  return bicubique(grille, n, (x / portee + 1) * demi, (z / portee + 1) * demi);
}

/** Installs a grid of heights; tools without a page load their own. */
export function montFondInjecte(d: Float32Array | null, cote: number, porteeM: number): void {
  grille = d;
  n = cote;
  portee = porteeM;
}

async function charge(): Promise<void> {
  const f = await litFiche(MF_META, ['portee', 'lo', 'hi']);
  if (!f) return;
  try {
    const image = await litHauteurs(`${MF_PNG}?v=${f.date ?? Date.now()}`, f.n, f.lo, f.hi);
    if (!image) throw new Error(`${MF_PNG} introuvable → gaussiennes`);
    montFondInjecte(image.d, image.n, f.portee);
  } catch (e) {
    muet(e, 'montagnes de fond');
  }
}

let pret: Promise<void> | null = null;

/** Loads the pair once; never rejects. */
export function montFondReady(): Promise<void> {
  pret ??= charge();
  return pret;
}
