// Colours of all models, as the night's light expects them.
import { Color } from 'three';

/** Material names act in the game (snow, window, garment …): use these and no others. */
export const PALETTE = {
  'Snow-neige': '#dfe9ff',
  blanc: '#eee7e7',
  creme: '#d3c697',
  'bois-clair': '#c29a6c',
  'bois-sombre': '#8a6247',
  tronc: '#7a5a42',
  ecorce: '#7a5a42',
  moellon: '#a8a4ac',
  acier: '#9aa0a8',
  fer: '#5d6472',
  rouge: '#d94f4f',
  bleu: '#4f8fdd',
  lavande: '#c7b6ff',
  peau: '#e0a98a',
  fauve: '#b98a62',
  sable: '#d2b48a',
  roux: '#cf7a48',
  gris: '#a0a4b0',
  fenetre: '#ffcc80',
  bulb: '#ffe6b0',
  feuillage: '#4f7f5c',
  // All stone of the mountain; each name says how the game rides on it or hits it.
  RocksStylized_M: '#484747',
  M_Rocks_01: '#484747',
  Pierre_taillee: '#484747',
  Pierre_relief: '#484747',
  'luge-metal': '#c9d3e0',
} as const;

export type Couleur = keyof typeof PALETTE;

/** Colour as the file stores it. */
export function lineaire(couleur: string): [number, number, number, number] {
  const [r, v, b] = new Color(couleur).toArray().map((c) => Math.round(c * 1000) / 1000);
  return [r, v, b, 1];
}
