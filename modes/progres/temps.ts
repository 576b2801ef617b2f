// Which times and ghosts may enter a saved game, and which come out of one. Whatever the store
// holds, what comes out is complete: bad entries are dropped, the good ones stay.
import { worldMeters } from '../../commun/coordonnees';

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

/** Numbers that one recorded line may hold. */
export const DESC_MAX = 9000;

/** Characters that the ghosts of one saved game may take; eight games must fit the store. */
export const TEMPS_BUDGET = 120000;

export function tempsVide(): TempsSlot {
  return { d: {}, dd: {}, c: {}, f: {} };
}

export function estTable(v: unknown): v is Record<string, unknown> {
  return typeof v === 'object' && v !== null && !Array.isArray(v);
}

/** Entries of one table, and characters of their names: what a saved game's file takes. */
export const TABLE_MAX = 200;
const NOM_CLE_MAX = 100;

/** The last three would change the table itself. */
export function cleSaine(cle: string): boolean {
  return cle.length <= NOM_CLE_MAX && !['__proto__', 'prototype', 'constructor'].includes(cle);
}

function entrees(table: unknown): [string, unknown][] {
  if (!estTable(table)) return [];
  return Object.entries(table)
    .filter(([cle]) => cleSaine(cle))
    .slice(0, TABLE_MAX);
}

/** The entries of a table that are positive times. */
function tempsFiltres(table: unknown): Record<string, number> {
  const bons: Record<string, number> = {};
  for (const [cle, v] of entrees(table)) {
    const ms = typeof v === 'string' ? Number(v) : v;
    if (typeof ms === 'number' && Number.isFinite(ms) && ms > 0) bons[cle] = ms;
  }
  return bons;
}

/** One run: points on the map, in the order in which they were passed. */
function estLigne(pts: unknown): pts is number[] {
  if (!Array.isArray(pts) || pts.length % FANT_STRIDE !== 0) return false;
  if (pts.length < 2 * FANT_STRIDE || pts.length > DESC_MAX) return false;
  let t = 0;
  return pts.every((v: unknown, i) => {
    if (typeof v !== 'number' || !Number.isFinite(v)) return false;
    if (i % FANT_STRIDE < 2) return Math.abs(v) <= worldMeters / 2;
    const suit = v >= t;
    t = v;
    return suit;
  });
}

/** The ghost if it can be played, else nothing: one that is damaged is never cut to fit. */
export function fantomeOk(f: unknown): Fantome | null {
  if (!estTable(f) || !estLigne(f.pts)) return null;
  const { ms } = tempsFiltres({ ms: f.ms });
  return ms ? { ms, pts: f.pts } : null;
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
  for (const [nom, f] of entrees(lu.f)) {
    const bon = fantomeOk(f);
    if (bon) temps.f[nom] = bon;
  }
  return temps;
}

/** The better of two states of one game, time by time: the later one may have been cut short. */
export function tempsReunis(a: unknown, b: unknown): TempsSlot {
  const temps = tempsDepuisSlot(a);
  const autre = tempsDepuisSlot(b);
  const meilleur = (ms: number, connu: number | undefined) => connu === undefined || ms < connu;
  for (const [i, ms] of Object.entries(autre.d)) {
    if (!meilleur(ms, temps.d[i])) continue;
    temps.d[i] = ms;
    delete temps.dd[i];
    if (autre.dd[i]) temps.dd[i] = autre.dd[i];
  }
  for (const [nom, ms] of Object.entries(autre.c)) {
    if (meilleur(ms, temps.c[nom])) temps.c[nom] = ms;
  }
  for (const [nom, f] of Object.entries(autre.f)) {
    if (meilleur(f.ms, temps.f[nom]?.ms)) temps.f[nom] = f;
  }
  return temps;
}

/**
 * What goes into a saved game: all times, and the ghosts that fit the budget, those named in
 * `ordre` first. A ghost goes in whole or not at all; a smaller one may still fit after it.
 */
export function tempsPourSlot(
  etat: unknown,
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
    const cout = JSON.stringify(f).length + JSON.stringify(nom).length + 2;
    if (poids + cout > budget) continue;
    poids += cout;
    temps.f[nom] = f;
  }
  return temps;
}
