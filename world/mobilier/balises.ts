// Where a piste's markers stand, what they read, and the walk along a piste that all furniture
// shares. Markers are numbered from the bottom, so that a rider reads how much is left.
import { clampv } from '../../commun/calcul';
import { enCarte, worldMeters } from '../../commun/coordonnees';
import type { SectionPiste } from '../../terrain/pistes/bord-piste-visible';
import {
  couleurPiste,
  demiBande,
  largSeg,
  nomPiste,
  type PointPiste,
  pisteBalisee,
  type TracePiste,
} from '../../terrain/pistes/pistes';

/** Metres between two marker stations. */
export const BAL_PAS = 150;
/** Height in metres of markers and poles. */
export const BAL_H = 2.2;
/** Metres between a piste's outer edge and what stands beside it. */
const BAL_MARGE = 2.5;

export interface TeintePiste {
  /** On signs and poles. */
  fond: number;
  /** On the map, where it must show on dark ground. */
  carte: number;
  mot: string;
}

export const BAL_TEINTES: Readonly<Record<string, TeintePiste>> = {
  vert: { fond: 0x2f9e4f, carte: 0x3fba60, mot: 'verte' },
  bleu: { fond: 0x2b6fd4, carte: 0x408cec, mot: 'bleue' },
  rouge: { fond: 0xcf2233, carte: 0xe23444, mot: 'rouge' },
  noir: { fond: 0x23262c, carte: 0x4a5060, mot: 'noire' },
};

/** A trace with the metres walked at each of its points. */
export interface TracePreparee {
  P: PointPiste[];
  cum: number[];
  L: number;
}

/** A place on a trace; its direction is that in which the trace is drawn. */
export type PointTrace = SectionPiste;

/** One marker station. Both its markers carry the same number. */
export interface StationBalise extends PointTrace {
  /** Rank of the trace in the piste file. */
  pi: number;
  nom: string;
  couleur: string;
  y: number;
  /** Metres from the trace's first point. */
  s: number;
  /** From 1 at the bottom, through all traces of this name. */
  num: number;
  total: number;
}

/** Null when it has fewer than two points. */
export function preparerTrace(trace: TracePiste | null | undefined): TracePreparee | null {
  const P = (trace ?? []).filter((q) => q?.length >= 2);
  if (P.length < 2) return null;
  const cum = [0];
  for (let i = 1; i < P.length; i++) {
    cum.push(cum[i - 1] + Math.hypot(P[i][0] - P[i - 1][0], P[i][1] - P[i - 1][1]));
  }
  return { P, cum, L: cum[cum.length - 1] };
}

/** The place s metres along a trace, or its nearest end. */
export function surTrace({ P, cum, L }: TracePreparee, s: number): PointTrace {
  const d = clampv(s, 0, L);
  let i = 1;
  while (i < P.length - 1 && cum[i] < d) i++;
  const a = P[i - 1];
  const b = P[i];
  const t = (d - cum[i - 1]) / Math.max(1e-6, cum[i] - cum[i - 1]);
  const dx = b[0] - a[0];
  const dz = b[1] - a[1];
  const l = Math.hypot(dx, dz) || 1;
  return { x: a[0] + dx * t, z: a[1] + dz * t, tx: dx / l, tz: dz / l, w: largSeg(a, b, t) };
}

/** Places every `pas` metres from a trace's first point. */
export function pasAPas(trace: TracePreparee, pas: number): (PointTrace & { s: number })[] {
  const n = Math.floor((trace.L + 1e-6) / pas) + 1;
  return Array.from({ length: n }, (_, i) => ({ ...surTrace(trace, i * pas), s: i * pas }));
}

/** Metres from the axis at which things stand beside a piste of width `w`. */
export function distAxe(w: number): number {
  return demiBande(w) + BAL_MARGE;
}

/** Furniture keeps off the rim of the map. */
export function surCarte(x: number, z: number): boolean {
  return Math.max(Math.abs(x), Math.abs(z)) < 0.495 * worldMeters;
}

/** Stations of one trace, from its lower end up. */
function stationsTrace(
  trace: TracePiste,
  pi: number,
  hauteur: (u: number, v: number) => number,
): StationBalise[] {
  const preparee = pisteBalisee(trace) ? preparerTrace(trace) : null;
  if (!preparee || preparee.L < BAL_PAS / 2) return [];
  const nom = nomPiste(trace);
  const couleur = couleurPiste(trace);
  const stations = pasAPas(preparee, BAL_PAS).map((p) => {
    const y = hauteur(enCarte(p.x), enCarte(p.z));
    return { ...p, pi, nom, couleur, y, num: 0, total: 0 };
  });
  return stations[0].y > stations[stations.length - 1].y ? stations.reverse() : stations;
}

/** Stations of all named pistes. Traces that share a name are one piste, numbered through. */
export function stationsDe(
  pistes: readonly TracePiste[],
  hauteur: (u: number, v: number) => number,
): StationBalise[] {
  const morceaux = pistes
    .map((trace, pi) => stationsTrace(trace, pi, hauteur))
    .filter((m) => m.length > 0);
  const noms = new Set(morceaux.map(([{ nom }]) => nom));
  return [...noms].flatMap((nom) => {
    const siens = morceaux.filter(([bas]) => bas.nom === nom).sort(([a], [b]) => a.y - b.y);
    const stations = siens.flat();
    stations.forEach((station, i) => {
      station.num = i + 1;
      station.total = stations.length;
    });
    return stations;
  });
}

let _stations: readonly StationBalise[] = [];

/** Makes known the stations that stand: what isn't there must never be named. */
export function stationsPose(stations: readonly StationBalise[]): void {
  _stations = stations;
}

/** Every station on the mountain; none before the markers stand. */
export function toutesLesStations(): readonly StationBalise[] {
  return _stations;
}

/** Station number `k`, or the last one; undefined while none stands. */
export function uneBalise(k: number): StationBalise | undefined {
  return _stations[Math.min(k, _stations.length - 1)];
}

/** As one says it: la rouge « Les Éboulis ». */
export function ditLaPiste(nom: string, couleur: string): string {
  if (!nom) return '';
  const mot = BAL_TEINTES[couleur]?.mot;
  return mot ? `la ${mot} « ${nom} »` : `« ${nom} »`;
}

/** Colour of a piste on the map, for a style or a canvas. */
export function couleurCarte(couleur: string): string {
  return `#${(BAL_TEINTES[couleur]?.carte ?? 0xb0bac4).toString(16).padStart(6, '0')}`;
}

export interface PisteProche {
  nom: string;
  couleur: string;
  num: number;
  total: number;
  dist: number;
  dit: string;
}

/** The nearest station within `rayon` metres, and its piste. */
export function pisteProche(
  x: number,
  z: number,
  rayon = 120,
  stations: readonly StationBalise[] = _stations,
): PisteProche | null {
  let dist = rayon;
  let proche: StationBalise | null = null;
  for (const station of stations) {
    const d = Math.hypot(station.x - x, station.z - z);
    if (d >= dist) continue;
    dist = d;
    proche = station;
  }
  if (!proche) return null;
  const { nom, couleur, num, total } = proche;
  return { nom, couleur, num, total, dist, dit: ditLaPiste(nom, couleur) };
}
