// Height map of a kicker's deck or a rock's top, in world metres, and which placed models are
// kickers.

import { hauteurSurfaceExacte, type TriangleSurfaceIndex } from './surface-triangles';

/** A node that the surface doesn't reach. */
export const VIDE = Number.NEGATIVE_INFINITY;

export interface CarteHauteurs {
  /** World place of the first node. */
  x0: number;
  z0: number;
  /** Distance between nodes along x and z. */
  pas: number;
  pasZ: number;
  nx: number;
  nz: number;
  h: Float32Array;
  hMax: number;
  plein: number;
  /** When present it alone answers. */
  exact?: TriangleSurfaceIndex | null;
  /** Circle that holds the surface: centre and squared radius. */
  cx: number;
  cz: number;
  r2: number;
  /** How far below the top a sled may arrive and still be carried; kickers always carry. */
  margeAccesDessus?: number;
  /** Highest flight, in metres, that leaving the edge may give. */
  hauteurSortieMax?: number;
}

/** Mean of the nodes that the surface reaches; NaN when it reaches none. */
function moyenne(a: number, b: number, c: number, d: number): number {
  const n = +(a !== VIDE) + +(b !== VIDE) + +(c !== VIDE) + +(d !== VIDE);
  const s =
    (a === VIDE ? 0 : a) + (b === VIDE ? 0 : b) + (c === VIDE ? 0 : c) + (d === VIDE ? 0 : d);
  return s / n;
}

/**
 * Height of the surface at a point, NaN where it carries nothing. 0 would be a height like any
 * other: an invisible floor as large as the model.
 */
export function hauteurSurCarte(K: CarteHauteurs, x: number, z: number): number {
  if (K.exact) return hauteurSurfaceExacte(K.exact, x, z);
  const fi = (x - K.x0) / K.pas;
  const fj = (z - K.z0) / K.pasZ;
  if (!(fi >= 0 && fj >= 0 && fi <= K.nx - 1 && fj <= K.nz - 1)) return Number.NaN;
  const i = Math.min(K.nx - 2, Math.floor(fi));
  const j = Math.min(K.nz - 2, Math.floor(fj));
  const k = j * K.nx + i;
  const a = K.h[k];
  const b = K.h[k + 1];
  const c = K.h[k + K.nx];
  const d = K.h[k + K.nx + 1];
  const m = moyenne(a, b, c, d);
  const tx = fi - i;
  const tz = fj - j;
  const bas = (a === VIDE ? m : a) * (1 - tx) + (b === VIDE ? m : b) * tx;
  const haut = (c === VIDE ? m : c) * (1 - tx) + (d === VIDE ? m : d) * tx;
  return bas * (1 - tz) + haut * tz;
}

/** A placed model whose file name says that the sled rides over it. */
export function estTremplin(type: unknown): boolean {
  return typeof type === 'string' && /^glb:.*(kicker|tremplin|pumptrack)/i.test(type);
}
