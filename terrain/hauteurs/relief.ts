// Base relief: height offsets of the play square. The baked ground already holds them; the
// recipe adds them when that image is missing.

import { muet } from '../../commun/muet';
import { bicubique } from './echantillon';
import { litHauteurs } from './image-hauteurs';

export const RELIEF_SRC = './assets/img/Relief/relief.png';
/** Heights of the lowest and highest code. The image carries no range of its own. */
export const RELIEF_LO = -44;
export const RELIEF_HI = 67;

let grille: Float32Array | null = null;
let n = 0;

export function reliefLoaded(): boolean {
  return grille !== null;
}

/** Offset in metres at a map point; the values stand at the centres of n × n cells. */
export function reliefAt(u: number, v: number): number {
  return grille ? bicubique(grille, n, u * n - 0.5, v * n - 0.5) : 0;
}

/** Installs a grid of offsets; tools without a page load their own. */
export function reliefInjecte(d: Float32Array | null, cote: number): void {
  grille = d;
  n = cote;
}

async function charge(): Promise<void> {
  try {
    const image = await litHauteurs(RELIEF_SRC, undefined, RELIEF_LO, RELIEF_HI);
    if (image) reliefInjecte(image.d, image.n);
  } catch (e) {
    muet(e, 'relief');
  }
}

let pret: Promise<void> | null = null;

/** Loads the image once; never rejects. */
export function reliefReady(): Promise<void> {
  pret ??= charge();
  return pret;
}
