// Rock that authors paint on the mountain: how much shows through the snow, and where it was wiped away.
// Neutral: there is no mask, so nothing is painted, and nothing can be saved over the file.

export interface CanauxRoche {
  amt: Uint8Array | null;
  gom: Uint8Array | null;
  n: number;
}

/** Paints (force above 0) or wipes; returns how many values have changed. */
export function rochePeinteBrosse(
  _u: number,
  _v: number,
  _rayonM: number,
  _force: number,
  _durete?: number,
): number {
  return 0;
}

/** The mask as a PNG data URL; fails when there is none. */
export function rochePeinteEncode(): string {
  throw new Error('roche peinte : aucun masque');
}

/** The channels themselves: undo writes them back, then has them counted. */
export function rochePeinteCanal(): CanauxRoche {
  return { amt: null, gom: null, n: 0 };
}

export function rochePeinteCompte(): number {
  return 0;
}

export function rochePeinteRecompte(): number {
  return 0;
}
