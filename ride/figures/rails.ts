// Every bar and roof ridge that the sled can slide on. Whoever places one adds it here.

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
