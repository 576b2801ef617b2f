// Ground cut down to steep faces inside the cirque. The cut only lowers the ground, so nothing
// that stands above a face is left in the air. Switched off.

import { wX, wZ } from '../../commun/coordonnees';
import { bicubique } from '../hauteurs/echantillon';

export const ENABLE_FALAISES = false;

/** Depth in centimetres at each node, two bytes each, in base64, row by row; none is cut yet. */
const FALAISES_CM = '';

const X0 = 834;
const Z0 = -1411;
const PAS = 3;
const NI = 199;
const NJ = 110;
/** Square grid with a border of zeros, on which the cut fades out. */
const COTE = NI + 2;

const grille = ENABLE_FALAISES ? decode(FALAISES_CM) : null;

function decode(base64: string): Float32Array {
  const d = new Float32Array(COTE * COTE);
  const octets = atob(base64);
  for (let k = 0; 2 * k + 1 < octets.length; k++) {
    const code = octets.charCodeAt(2 * k) | (octets.charCodeAt(2 * k + 1) << 8);
    d[(Math.floor(k / NI) + 1) * COTE + (k % NI) + 1] = ((code << 16) >> 16) / 100;
  }
  return d;
}

/** Metres by which the ground is cut at x, z metres from the summit; never above 0. */
export function falaiseEcart(x: number, z: number): number {
  const i = (x - X0) / PAS;
  const j = (z - Z0) / PAS;
  if (!grille || i < 0 || j < 0 || i > NI - 1 || j > NJ - 1) return 0;
  return Math.min(0, bicubique(grille, COTE, i + 1, j + 1));
}

export function falaisesSol(h: number, u: number, v: number, metres: number): number {
  return grille ? h + falaiseEcart(wX(u, metres), wZ(v, metres)) : h;
}
