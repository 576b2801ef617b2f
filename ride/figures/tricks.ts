// What tricks are worth, and what the player reads of them. Each figure has a value of its own;
// chaining figures multiplies their sum. Nothing here knows when a chain opens or closes.

import { clampv, lerpv } from '../../commun/calcul';
import type { Appui } from '../../etat/etat-luge';

export type Figure =
  /** Rotation in half-turns; its sign is ignored. */
  | { type: 'rot'; demi: number }
  /** Rail: metres ridden, angle to the rail in degrees (0 along, 90 across). */
  | { type: 'slide'; m: number; angle: number; appuis?: Appui[] }
  /** Seconds of flight. */
  | { type: 'air'; s: number }
  /** Obstacles cleared in one flight, and their metres. */
  | { type: 'gap'; m: number; n: number }
  /** Clean landing: degrees off the axis. */
  | { type: 'plaq'; ecart: number }
  /** Piste poles knocked over in one step. */
  | { type: 'piquet'; n: number };

export interface ResultatChaine {
  base: number;
  mult: number;
  /** Extra share for a chain ridden backwards. */
  bonus: number;
  total: number;
  /** Figures that are worth something, in order. */
  figures: Figure[];
  variete: number;
  gestes: number;
  nom: string;
}

export const ROT_BASE = 100;
export const ROT_EXPO = 1.7;
export const SLIDE_PTS_M = 12;
/** Metres of rail that make a figure. */
export const SLIDE_MIN_M = 2;
/** Worth of a rail taken fully across, against one taken along. */
export const BOARDSLIDE_GAIN = 1.6;
/** Angle in degrees from which a slide is a boardslide, by name and family. */
export const GRIND_SEUIL_DEG = 25;
export const COMBO_PAS = 0.5;
export const COMBO_MAX = 4;
/** A repeated figure fills only this part of a step of the multiplier. */
export const ENABLE_TRICK_VARIETE = true;
export const COMBO_REPETITION_PAS = 0.5;
export const SWITCH_BONUS = 0.3;
/** The clean landing is measured, but pays nothing. */
export const ENABLE_TRICK_PARFAIT: boolean = false;
/** Seconds of a real flight. */
export const AIR_MIN_S = 0.45;
/** A flight counts only in a chain that holds a half-turn; off, a long one counts alone. */
export const AIR_EXIGE_ROTATION: boolean = true;
export const AIR_SOLO_S = 1.5;
export const AIR_PTS_S = 90;
export const AIR_EXPO = 1.6;
export const GAP_PTS_M = 20;
export const GAP_MIN_M = 0;
/** Most metres that one obstacle adds. */
export const GAP_MAX_M = 12;
export const PIQUET_PTS = 25;
export const PLAQ_PTS = 70;
/** A landing is clean up to these degrees, turns per second, and degrees of lean and slope. */
export const PLAQ_TOL_DEG = 4;
export const PLAQ_TOL_TOURS = 0.15;
export const PLAQ_TOL_LEAN_DEG = 12;
export const PLAQ_TOL_PENTE_DEG = 40;
export const PLAQ_EXIGE_ROTATION = true;

const nombre = (v: unknown): number => Number(v) || 0;
const positif = (v: unknown): number => Math.max(0, nombre(v));
const entier = (v: unknown): number => Math.abs(Math.trunc(nombre(v)));

export function pointsRotation(demi: number): number {
  const n = entier(demi);
  return n < 1 ? 0 : Math.round(ROT_BASE * n ** ROT_EXPO);
}

export function pointsSlide(m: number, angleDeg: number): number {
  const metres = positif(m);
  if (metres < SLIDE_MIN_M) return 0;
  const travers = Math.sin((clampv(nombre(angleDeg), 0, 90) * Math.PI) / 180);
  return Math.round(SLIDE_PTS_M * metres * lerpv(1, BOARDSLIDE_GAIN, travers));
}

export function pointsAir(s: number): number {
  const t = positif(s);
  return t < AIR_MIN_S ? 0 : Math.round(AIR_PTS_S * t ** AIR_EXPO);
}

export function pointsGap(m: number): number {
  const metres = positif(m);
  return metres < GAP_MIN_M ? 0 : Math.round(GAP_PTS_M * metres);
}

export function pointsPlaq(ecartDeg: number): number {
  return ENABLE_TRICK_PARFAIT && Math.abs(nombre(ecartDeg)) <= PLAQ_TOL_DEG ? PLAQ_PTS : 0;
}

export function pointsFigure(f?: Figure | null): number {
  if (!f) return 0;
  switch (f.type) {
    case 'slide':
      return pointsSlide(f.m, f.angle);
    case 'air':
      return pointsAir(f.s);
    case 'gap':
      return pointsGap(f.m);
    case 'plaq':
      return pointsPlaq(f.ecart);
    case 'piquet':
      return PIQUET_PTS * Math.max(0, Math.trunc(nombre(f.n)));
    default:
      return pointsRotation(f.demi);
  }
}

/** May `s` seconds of flight enter a chain? `seul`: it is empty; `demiTours`: those it holds. */
export function airCompte(s: number, seul: boolean, demiTours: number): boolean {
  if (positif(s) < AIR_MIN_S) return false;
  if (AIR_EXIGE_ROTATION) return entier(demiTours) >= 1;
  return !seul || s >= AIR_SOLO_S;
}

export interface Reception {
  /** Degrees off the axis. */
  ecart: number;
  /** Turns per second left at contact. */
  tours?: number;
  /** Degrees on the edge. */
  lean?: number;
  /** Degrees off the fall line. */
  pente?: number;
}

/** Is this landing clean? */
export function plaqCompte(e: Reception | number, demiTours: number): boolean {
  const r: Reception = typeof e === 'number' ? { ecart: e } : e;
  if (pointsPlaq(r.ecart) === 0) return false;
  if (Math.abs(nombre(r.tours)) > PLAQ_TOL_TOURS) return false;
  if (Math.abs(nombre(r.lean)) > PLAQ_TOL_LEAN_DEG) return false;
  if (PLAQ_TOL_PENTE_DEG > 0 && Math.abs(nombre(r.pente)) > PLAQ_TOL_PENTE_DEG) return false;
  return !PLAQ_EXIGE_ROTATION || Math.trunc(nombre(demiTours)) >= 1;
}

/** Multiplier of `n` gestures, of which `variete` differ. */
export function multiplicateur(n: number, variete = n): number {
  const total = positif(n);
  const distinctes = clampv(nombre(variete), 0, total);
  const repetees = (total - distinctes) * (ENABLE_TRICK_VARIETE ? COMBO_REPETITION_PAS : 1);
  return Math.min(COMBO_MAX, 1 + Math.max(0, distinctes + repetees - 1) * COMBO_PAS);
}

/** Two figures of one family repeat each other. */
export function familleFigure(f?: Figure | null): string {
  if (!f) return '';
  if (f.type === 'rot') return `rot:${entier(f.demi)}`;
  if (f.type !== 'slide') return f.type;
  return nombre(f.angle) >= GRIND_SEUIL_DEG ? 'boardslide' : 'grind';
}

/** A name, how often it counts, and what it adds where it stands alone. */
type Nom = [nom: string, fois?: number, seul?: string];

const NOM_APPUI: Record<number, string> = { 1: 'NOSE GRIND', [-1]: 'FIVE-O' };

function nomsSlide(angle: number, appuis: readonly Appui[] = []): Nom[] {
  const longs = appuis.filter((a) => a.m >= SLIDE_MIN_M);
  if (longs.some((a) => a.type)) {
    return longs.map((a): Nom => [NOM_APPUI[Math.sign(a.type)] ?? 'GRIND']);
  }
  const travers = nombre(angle) >= GRIND_SEUIL_DEG;
  return [travers ? ['BOARDSLIDE', 1, ` ${Math.round(angle)}°`] : ['GRIND']];
}

function noms(f: Figure): Nom[] {
  switch (f.type) {
    case 'slide':
      return nomsSlide(f.angle, f.appuis);
    case 'air':
      return [];
    case 'plaq':
      return ENABLE_TRICK_PARFAIT ? [['PARFAIT']] : [];
    case 'piquet':
      return [['PIQUET', f.n]];
    case 'gap':
      return [['OLLIE', f.n]];
    default:
      return [[`${entier(f.demi) * 180}°`]];
  }
}

/**
 * Figures as the player reads them: equal ones are counted, or a long chain would run across the
 * screen. The display font draws only plain capitals, digits, spaces, "+", "-" and "°".
 */
export function nomFigures(...figures: readonly Figure[]): string {
  const comptes = new Map<string, { n: number; seul: string }>();
  for (const [nom, fois = 1, seul = ''] of figures.flatMap(noms)) {
    comptes.set(nom, { n: (comptes.get(nom)?.n ?? 0) + fois, seul });
  }
  const textes = [...comptes].map(([nom, { n, seul }]) => (n > 1 ? `${nom} x${n}` : nom + seul));
  return textes.join(' + ');
}

/** What a chain is worth. Flight time adds points, but never raises the multiplier. */
export function chaine(
  figures: readonly Figure[] = [],
  opt: { switch?: boolean } = {},
): ResultatChaine {
  const gardees = figures.filter((f) => pointsFigure(f) > 0);
  const base = gardees.reduce((somme, f) => somme + pointsFigure(f), 0);
  const gestes = gardees.filter((f) => f.type !== 'air');
  const variete = new Set(gestes.map(familleFigure)).size;
  const mult = multiplicateur(gestes.length, variete);
  const bonus = opt.switch ? SWITCH_BONUS : 0;
  const nom = nomFigures(...gardees);
  return {
    base,
    mult,
    bonus,
    total: Math.round(base * mult * (1 + bonus)),
    figures: gardees,
    variete,
    gestes: gestes.length,
    nom: bonus ? `${nom} SWITCH` : nom,
  };
}
