// Named 250 m squares of the mountain: letters from west to east, numbers from north to south.

/** Side of a square in metres, and squares along each side of the play square. */
export const REP_M = 250;
export const REP_N = 20;
const LETTRES = 'ABCDEFGHIJKLMNOPQRST';

/** Name of the square that holds u, v, like "K11"; null outside the play square. */
export function repereDe(u: number, v: number): string | null {
  const i = Math.floor(u * REP_N);
  const j = Math.floor(v * REP_N);
  if (i < 0 || i >= REP_N || j < 0 || j >= REP_N) return null;
  return `${LETTRES[i]}${j + 1}`;
}

/** Middle of the square of that name; null for whatever names none. */
export function repereVers(code: unknown): { u: number; v: number } | null {
  const lu = typeof code === 'string' && /^\s*([a-t])\s*(\d{1,2})\s*$/i.exec(code);
  if (!lu) return null;
  const i = LETTRES.indexOf(lu[1].toUpperCase());
  const j = Number(lu[2]) - 1;
  if (j < 0 || j >= REP_N) return null;
  return { u: (i + 0.5) / REP_N, v: (j + 0.5) / REP_N };
}
