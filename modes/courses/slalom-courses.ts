// Rules of the slalom: where the gates of a race stand, and what counts as passed. They follow from
// the race's way, so that a way that moves takes its slalom along.
import type { Chemin, Course, Porte } from '../../etat/etat-descente';
import { enChemin, longueurDe, passage } from './course';

export const SLALOM_PENALITE_MS = 2000;

const LARGEUR = 6;
const DECALAGE = 4.3;
/** Metres from the start to the first gate, and from the last one to the finish. */
const MARGE_DEPART = 105;
const MARGE_ARRIVEE = 95;
const ESPACEMENT = 160;
/** A longer move is a jump to another place and crosses nothing. */
const SEGMENT_MAX = 50;

/** Opening of the gates, and metres by which they swing beside the way: the more winding, the less. */
const PROFILS: Readonly<Record<string, { largeur: number; decalage: number }>> = {
  'Pier 7': { largeur: 7, decalage: 3.8 },
  'Le CAC': { largeur: 6.6, decalage: 4.1 },
  'La Bécassière': { largeur: 6.3, decalage: 4.4 },
  MACBA: { largeur: 6, decalage: 4.7 },
  'Le pumptrack': { largeur: 7, decalage: 3.6 },
};

export interface PorteSlalom extends Porte {
  /** Metres along the way. */
  distance: number;
  /** -1 left of the way, with red flags; 1 right of it, with blue ones. */
  cote: -1 | 1;
}

/** The longest piece of a race's way, without points that repeat. */
function traceCourse({ chemins = [], points = [] }: Course): Chemin {
  const long = chemins.reduce((a, b) => (b.length > a.length ? b : a), [] as Chemin);
  const trace = long.length >= 2 ? long : points;
  return trace.filter(([x, z], i) => {
    if (!Number.isFinite(x + z)) return false;
    return i === 0 || Math.hypot(x - trace[i - 1][0], z - trace[i - 1][1]) > 1e-4;
  });
}

/** Gates of a race in their order; none on a short way. */
export function portesSlalomCourse(course: Course): PorteSlalom[] {
  const trace = traceCourse(course);
  const total = longueurDe(trace);
  const debut = Math.min(MARGE_DEPART, total / 5);
  const utile = total - Math.min(MARGE_ARRIVEE, total / 5) - debut;
  if (utile < 2 * ESPACEMENT) return [];
  const n = Math.round(utile / ESPACEMENT);
  const { largeur, decalage } = PROFILS[course.nom ?? ''] ?? {
    largeur: LARGEUR,
    decalage: DECALAGE,
  };
  return Array.from({ length: n + 1 }, (_, k) => {
    const distance = debut + (utile * k) / n;
    const { x, z, dx, dz } = enChemin(trace, distance);
    const cote = k % 2 ? 1 : -1;
    const d = decalage * cote;
    return { x: x - dz * d, z: z + dx * d, dx, dz, largeur, distance, cote };
  });
}

/** One attempt. Gates count in their order: a missed one costs time, and the next one is due. */
export interface EtatSlalom {
  /** Passed or missed, for each gate dealt with so far. */
  resultats: boolean[];
  reussies: number;
  ratees: number;
}

export function nouvelEtatSlalom(): EtatSlalom {
  return { resultats: [], reussies: 0, ratees: 0 };
}

function note(etat: EtatSlalom, reussie: boolean): boolean {
  etat.resultats.push(reussie);
  if (reussie) etat.reussies++;
  else etat.ratees++;
  return reussie;
}

/** Moves from a to b (metres): was the gate that is due passed or missed? Null when not reached. */
export function avanceSlalom(
  etat: EtatSlalom,
  portes: readonly PorteSlalom[],
  ax: number,
  az: number,
  bx: number,
  bz: number,
): boolean | null {
  const porte = portes[etat.resultats.length];
  if (!porte || (bx - ax) ** 2 + (bz - az) ** 2 > SEGMENT_MAX ** 2) return null;
  const lateral = passage(porte, ax, az, bx, bz);
  return lateral === Number.POSITIVE_INFINITY ? null : note(etat, lateral <= porte.largeur / 2);
}

/** The race is over: what is still due is missed. Returns how many gates that were. */
export function termineSlalom(etat: EtatSlalom, portes: readonly PorteSlalom[]): number {
  const avant = etat.ratees;
  while (etat.resultats.length < portes.length) note(etat, false);
  return etat.ratees - avant;
}
