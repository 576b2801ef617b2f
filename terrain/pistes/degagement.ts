// Ground that trees and stones leave free along the pistes, as a grid over the play square.
import { lerpv } from '../../commun/calcul';
import { balaieTraces } from './balayage';
import { ecartRef, largMax, PISTE_LARG_REF, type TracePiste } from './pistes';

/** Cells a side of the grid of cleared ground. The forest's layout hangs on it. */
export const PG_N = 512;
/** Cleared distance from the axis of a piste of reference width, in metres. */
export const PISTE_CLEAR_M = 30;
/** Metres of snow between a groomed edge and the nearest tree or stone. */
export const PISTE_MARGE_M = PISTE_CLEAR_M - PISTE_LARG_REF / 2;
/** Metres beyond the cleared edge to which decor is pushed: drawn between them, or trees would
 * stand along each piste like a hedge. */
export const PISTE_POUSSE_MIN = 2;
export const PISTE_POUSSE_MAX = 25;

/** Where the pistes run, for whatever must keep off them. */
export interface ContextePistes {
  surPiste(u: number, v: number): boolean;
  /** A place nearby that no piste covers. */
  pousseHorsPiste(u: number, v: number): { u: number; v: number } | null;
}

/** Paints the ground that pistes need free: cells of 1. Null without pistes. */
export function construitGrillePistes(
  pistes: readonly TracePiste[] | null | undefined,
  worldMeters: number,
): Uint8Array | null {
  if (!pistes?.length) return null;
  const grille = new Uint8Array(PG_N * PG_N);
  const portee = PISTE_CLEAR_M + ecartRef(largMax(pistes));
  balaieTraces(pistes, PG_N, worldMeters, portee, (k, d, w) => {
    if (d < PISTE_CLEAR_M + ecartRef(w)) grille[k] = 1;
  });
  return grille;
}

export function surPisteGrille(g: Uint8Array | null, u: number, v: number): boolean {
  const i = Math.trunc(u * PG_N);
  const j = Math.trunc(v * PG_N);
  return g !== null && i >= 0 && j >= 0 && i < PG_N && j < PG_N && g[j * PG_N + i] === 1;
}

/** Nearest free cell at exactly r cells from (i0, j0), as an offset. */
function libreSurAnneau(
  g: Uint8Array,
  i0: number,
  j0: number,
  r: number,
): { di: number; dj: number } | null {
  let proche = Infinity;
  let libre: { di: number; dj: number } | null = null;
  for (let dj = -r; dj <= r; dj++) {
    const pas = Math.abs(dj) === r ? 1 : 2 * r;
    for (let di = -r; di <= r; di += pas) {
      const i = i0 + di;
      const j = j0 + dj;
      if (i < 0 || j < 0 || i >= PG_N || j >= PG_N || g[j * PG_N + i]) continue;
      const d = di * di + dj * dj;
      if (d >= proche) continue;
      proche = d;
      libre = { di, dj };
    }
  }
  return libre;
}

/** A place beside the piste for a point on it; null off pistes and where there is no room. */
export function pousseHorsPisteGrille(
  g: Uint8Array | null,
  u: number,
  v: number,
  worldMeters: number,
): { u: number; v: number } | null {
  if (!g || !surPisteGrille(g, u, v)) return null;
  const alea = Math.sin(u * 12345.678 + v * 98765.43) * 43758.5453;
  const plus = lerpv(PISTE_POUSSE_MIN, PISTE_POUSSE_MAX, alea - Math.floor(alea));
  const rMax = Math.ceil((PISTE_CLEAR_M * 2.5 * PG_N) / worldMeters);
  for (let r = 1; r <= rMax; r++) {
    const libre = libreSurAnneau(g, Math.trunc(u * PG_N), Math.trunc(v * PG_N), r);
    if (!libre) continue;
    const d = (r / PG_N + plus / worldMeters) / Math.hypot(libre.di, libre.dj);
    const la = { u: u + libre.di * d, v: v + libre.dj * d };
    if (Math.min(la.u, la.v) < 0.02 || Math.max(la.u, la.v) > 0.98) return null;
    if (!surPisteGrille(g, la.u, la.v)) return la;
  }
  return null;
}
