// The finished ground for workshops and measures that run without a page.
import { existsSync } from 'node:fs';
import sharp from 'sharp';
import { computeFlowField } from '../terrain/dessin/pente';
import { genFeatures } from '../terrain/formes/terrain-features';
import { mesureAltitudes } from '../terrain/hauteurs/elevation';
import { reliefPistesCuitInjecte } from '../terrain/hauteurs/relief-pistes-cuit';
import { decodeSol, type FicheSol } from '../terrain/hauteurs/sol';
import { solInjecte } from '../terrain/hors-jeu/sol-lisse';
import { pistesPose } from '../terrain/pistes/pistes-grille';
import { foretCanaux, foretReady } from '../world/decor/foret-peinte';
import { lisFichierJson } from './contenu';
import { DOSSIER } from './produits';

/** A ground that threads can share. */
export interface SolPartage {
  memoire: SharedArrayBuffer;
  n: number;
  fiche: FicheSol;
}

export function lisJson(nom: string): unknown {
  return lisFichierJson(`${DOSSIER}/${nom}.json`);
}

/** RGBA bytes of an image of the ground, as written. */
export async function lisImage(nom: string): Promise<{ n: number; px: Uint8ClampedArray }> {
  const { data, info } = await sharp(`${DOSSIER}/${nom}.png`)
    .ensureAlpha()
    .raw()
    .toBuffer({ resolveWithObject: true });
  return { n: info.width, px: new Uint8ClampedArray(data.buffer, data.byteOffset, data.length) };
}

/** Installs the baked ground, without what flattens the pistes. */
export async function chargeSol(): Promise<SolPartage> {
  const fiche = lisJson('sol') as FicheSol;
  const { n, px } = await lisImage('sol');
  const memoire = new SharedArrayBuffer(4 * n * n);
  new Float32Array(memoire).set(decodeSol(px, fiche));
  const sol = { memoire, n, fiche };
  poseSol(sol);
  return sol;
}

export function poseSol({ memoire, n, fiche }: SolPartage): void {
  genFeatures();
  solInjecte(new Float32Array(memoire), n, fiche);
}

/** The whole mountain as play starts on it: ground, pistes, slopes that pull the sled. */
export async function chargeMontagne(): Promise<void> {
  await chargeSol();
  if (existsSync(`${DOSSIER}/relief-pistes-cuit.json`)) {
    const { amp } = lisJson('relief-pistes-cuit') as { amp: number };
    const { n, px } = await lisImage('relief-pistes-cuit');
    const d = new Int16Array(n * n);
    for (let k = 0; k < d.length; k++) d[k] = px[4 * k] * 256 + px[4 * k + 1] - 32768;
    reliefPistesCuitInjecte(d, n, amp);
  }
  pistesPose(lisJson('pistes') as never);
  mesureAltitudes();
  computeFlowField();
}

/** The painted woods and clearings, for whoever seeds trees without a page. */
export async function chargeForet(): Promise<void> {
  await foretReady();
  const { px } = await lisImage('foret');
  const { add, cut, geants } = foretCanaux()!;
  for (let k = 0; k < add.length; k++) {
    add[k] = px[4 * k];
    cut[k] = px[4 * k + 1];
    geants[k] = px[4 * k + 2];
  }
}
