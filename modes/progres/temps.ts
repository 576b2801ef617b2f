// Which times and ghosts may enter a saved game, and which come out of one. Whatever the store
// holds, what comes out is complete: bad entries are dropped, the good ones stay.

/** A recorded run: its time in ms, and x, z (metres), t (seconds) of each point in one list. */
export interface Fantome {
  ms: number;
  pts: number[];
}

/**
 * Best time of each slope (`d`) and the day it was ridden (`dd`), by slope index; records of
 * races (`c`), by name; ghosts (`f`), by name of slope or race.
 */
export interface TempsSlot {
  d: Record<string, number>;
  dd: Record<string, number>;
  c: Record<string, number>;
  f: Record<string, Fantome>;
}

/** Numbers of one point of a ghost. */
export const FANT_STRIDE = 3;

/** Characters that the ghosts of one saved game may take; eight games must fit the store. */
export const TEMPS_BUDGET = 120000;

export function tempsVide(): TempsSlot {
  return { d: {}, dd: {}, c: {}, f: {} };
}

function estTable(v: unknown): v is Record<string, unknown> {
  return typeof v === 'object' && v !== null && !Array.isArray(v);
}

/** The entries of a table that are positive times. */
function tempsFiltres(table: unknown): Record<string, number> {
  const bons: Record<string, number> = {};
  if (!estTable(table)) return bons;
  for (const [cle, v] of Object.entries(table)) {
    const ms = typeof v === 'string' ? Number(v) : v;
    if (typeof ms === 'number' && Number.isFinite(ms) && ms > 0) bons[cle] = ms;
  }
  return bons;
}

/** The ghost if it can be played, else nothing: one that is damaged is never cut to fit. */
export function fantomeOk(f: unknown): Fantome | null {
  if (!estTable(f) || !Array.isArray(f.pts)) return null;
  const { ms } = tempsFiltres({ ms: f.ms });
  const pts: unknown[] = f.pts;
  const entier = pts.length >= 2 * FANT_STRIDE && pts.length % FANT_STRIDE === 0;
  if (!ms || !entier || !pts.every(Number.isFinite)) return null;
  return { ms, pts: pts as number[] };
}

/** The times in whatever a saved game or the store holds. */
export function tempsDepuisSlot(lu: unknown): TempsSlot {
  const temps = tempsVide();
  if (!estTable(lu)) return temps;
  temps.d = tempsFiltres(lu.d);
  temps.c = tempsFiltres(lu.c);
  for (const [i, date] of Object.entries(tempsFiltres(lu.dd))) {
    if (temps.d[i]) temps.dd[i] = date;
  }
  for (const [nom, f] of Object.entries(estTable(lu.f) ? lu.f : {})) {
    const bon = fantomeOk(f);
    if (bon) temps.f[nom] = bon;
  }
  return temps;
}

/**
 * What goes into a saved game: all times, and the ghosts that fit the budget, those named in
 * `ordre` first. A ghost goes in whole or not at all; a smaller one may still fit after it.
 */
export function tempsPourSlot(
  etat: TempsSlot,
  ordre: string[] = [],
  budget = TEMPS_BUDGET,
): TempsSlot {
  const temps = tempsDepuisSlot(etat);
  const fantomes = temps.f;
  temps.f = {};
  let poids = 0;
  for (const nom of new Set([...ordre, ...Object.keys(fantomes)])) {
    const f = fantomes[nom];
    if (!f) continue;
    const cout = JSON.stringify(f).length + nom.length + 4;
    if (poids + cout > budget) continue;
    poids += cout;
    temps.f[nom] = f;
  }
  return temps;
}
