// Every bar and roof ridge that the sled can slide on. Whoever places one adds it here.
import type { recObjet } from '../../world/objets/etat-objets';

export interface RailRec {
  /** The placed object that carries the bar. */
  rec: object;
  u: number;
  v: number;
  /** Heading of the long axis; a rail has no direction. */
  cap: number;
  demiLong: number;
  demiLargeur: number;
  /** Top above the ground at its centre, in metres. */
  haut: number;
}

export const RAILS: RailRec[] = [];

/** No rail catches the sled yet. */
export const reglages = { ENABLE_SLIDE: false };

/** Takes in a placed rail that stands in its last place. Neutral: no rail is known. */
export function railEnregistre(_rec: recObjet): void {}

/** World height of the top of a rail at a map point; null beside it. Neutral: no rail has a top. */
export function _railDessus(_R: RailRec, _u: number, _v: number): number | null {
  return null;
}
