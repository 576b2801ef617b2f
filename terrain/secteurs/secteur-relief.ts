// Height offsets of a mountain sector: a square grid that the ground adds inside a box.

import { wX, wZ } from '../../commun/coordonnees';
import { bicubique } from '../hauteurs/echantillon';

/** Box in metres from the summit, step and side of the grid. */
export interface Secteur {
  x0: number;
  x1: number;
  z0: number;
  z1: number;
  pas: number;
  n: number;
}

/** Offsets in metres from whole centimetres, two bytes each, in base64. No text means no relief. */
export function decodeGrille(base64: string, n: number): Float32Array {
  const grille = new Float32Array(n * n);
  const octets = atob(base64);
  for (let k = 0; 2 * k + 1 < octets.length; k++) {
    const code = octets.charCodeAt(2 * k) | (octets.charCodeAt(2 * k + 1) << 8);
    grille[k] = ((code << 16) >> 16) / 100;
  }
  return grille;
}

/** Height h at a map point with the sector's offset; the edges of the box are outside. */
export function ajouteSecteur(
  h: number,
  u: number,
  v: number,
  metres: number,
  s: Secteur,
  grille: Float32Array,
): number {
  const x = wX(u, metres);
  const z = wZ(v, metres);
  if (x <= s.x0 || x >= s.x1 || z <= s.z0 || z >= s.z1) return h;
  return h + bicubique(grille, s.n, (x - s.x0) / s.pas, (z - s.z0) / s.pas);
}
