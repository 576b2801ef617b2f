// Named 250 m squares of the mountain: letters from west to east, numbers from north to south.

/** Squares along each side of the play square. */
const REP_N = 20;
const LETTRES = 'ABCDEFGHIJKLMNOPQRST';

/** Name of the square that holds u, v, like "K11"; null outside the play square. */
export function repereDe(u: number, v: number): string | null {
  const i = Math.floor(u * REP_N);
  const j = Math.floor(v * REP_N);
  if (i < 0 || i >= REP_N || j < 0 || j >= REP_N) return null;
  return `${LETTRES[i]}${j + 1}`;
}
