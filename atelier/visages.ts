// What tells one piste from the next at speed: large things close to the snow, in groups, so that the
// view closes, opens and closes again. The camera looks from 6.5 m: only what is taller closes it.
import { hasardDans } from '../commun/hasard';
import { enChemin, longueurDe } from '../modes/courses/course';
import { creeTirage } from '../terrain/hauteurs/noise';
import { largSeg, nomPiste, type PointPiste, type TracePiste } from '../terrain/pistes/pistes';
import type { Course } from './courses';
import { LIBRE } from './lieux';

/** 1 right of whoever rides down, -1 left. */
export type Cote = 1 | -1;

/** Where groups stand along a piste. */
export type Ou =
  /** In its bends. */
  | 'dehors'
  | 'dedans'
  /** Every so many metres, from and to: on both sides, on each in turn, or on one. */
  | { tous: number; de?: number; a?: number; cote: 'deux' | 'tour' | Cote };

interface Station {
  s: number;
  cote: Cote;
}

/**
 * The piste whose name holds `nom`. Trees and stones hang on names: where one has changed, they would
 * be gone without a word.
 */
export function pisteNommee(pistes: readonly TracePiste[], nom: string): TracePiste {
  const piste = pistes.find((p) => nomPiste(p).includes(nom));
  if (!piste) {
    throw new Error(
      `Aucune piste ne s’appelle « ${nom} », mais une table du dossier atelier la nomme ainsi.`,
    );
  }
  return piste;
}

/** All ways that have a face: the pistes, and the race that leaves them. */
export function voiesAVisage(
  pistes: readonly TracePiste[],
  courses: readonly Course[],
): TracePiste[] {
  const { nom, largeur, chemins } = courses[LIBRE];
  const libre = chemins[0].map(([x, z]): PointPiste => [x, z, largeur]);
  libre[0].push({ nom, couleur: '' });
  return [...pistes, libre];
}

/** A bend turns by this much over so many metres, and is so far from the next. */
const VIRAGE = { angle: 0.45, long: 100, ecart: 150 };
/** Neither the arch of a start nor the houses of an arrival are hidden. */
const BOUTS_M = [120, 160] as const;

function virages(piste: TracePiste, longueur: number): Station[] {
  const lus: (Station & { angle: number })[] = [];
  for (let s = BOUTS_M[0]; s < longueur - BOUTS_M[1]; s += 10) {
    const a = enChemin(piste, s - VIRAGE.long / 2);
    const b = enChemin(piste, s + VIRAGE.long / 2);
    const tourne = Math.atan2(a.dx * b.dz - a.dz * b.dx, a.dx * b.dx + a.dz * b.dz);
    const angle = Math.abs(tourne);
    if (angle < VIRAGE.angle) continue;
    // To the right of a left bend is its outside.
    const virage = { s, angle, cote: (tourne > 0 ? -1 : 1) as Cote };
    const avant = lus.at(-1);
    if (!avant || s - avant.s > VIRAGE.ecart) lus.push(virage);
    else if (angle > avant.angle) lus[lus.length - 1] = virage;
  }
  return lus;
}

/** Places of groups along a piste, and the side of each. */
export function stations(piste: TracePiste, ou: Ou): Station[] {
  const longueur = longueurDe(piste);
  if (ou === 'dehors') return virages(piste, longueur);
  if (ou === 'dedans') {
    return virages(piste, longueur).map(({ s, cote }) => ({ s, cote: -cote as Cote }));
  }
  const { tous, de = BOUTS_M[0], a = longueur - BOUTS_M[1], cote } = ou;
  const lieux: Station[] = [];
  for (let s = de, i = 0; s <= Math.min(a, longueur - BOUTS_M[1]); s += tous, i++) {
    if (cote === 'deux') lieux.push({ s, cote: 1 }, { s, cote: -1 });
    else lieux.push({ s, cote: cote === 'tour' ? (i % 2 ? 1 : -1) : cote });
  }
  return lieux;
}

interface Bosquet {
  piste: string;
  ou: Ou;
  n: number;
  /** Metres along the piste from the middle of the group, and outside the groomed edge. */
  long: readonly [number, number];
  bord: readonly [number, number];
  /** Height in metres. */
  haut: readonly [number, number];
}

const BOSQUETS: Bosquet[] = [
  // A wall of old firs in each bend, with one giant inside it.
  { piste: 'Renarde', ou: 'dehors', n: 4, long: [-90, 60], bord: [9, 11], haut: [21, 25] },
  { piste: 'Renarde', ou: 'dehors', n: 10, long: [-90, 110], bord: [9, 14], haut: [15, 22] },
  { piste: 'Renarde', ou: 'dehors', n: 18, long: [-40, 110], bord: [14, 42], haut: [13, 19] },
  { piste: 'Renarde', ou: 'dedans', n: 1, long: [0, 10], bord: [9, 10], haut: [22, 24] },
  { piste: 'Renarde', ou: 'dedans', n: 8, long: [-30, 60], bord: [10, 28], haut: [10, 16] },
  {
    piste: 'Grand Large',
    ou: { tous: 190, de: 250, cote: 'tour' },
    n: 4,
    long: [-12, 12],
    bord: [8, 17],
    haut: [22, 25.4],
  },
  {
    piste: 'Grand Large',
    ou: { tous: 95, de: 150, cote: 'tour' },
    n: 3,
    long: [-16, 16],
    bord: [8, 20],
    haut: [12, 18],
  },
  {
    piste: 'Trois Sapins',
    ou: { tous: 190, de: 200, cote: 'tour' },
    n: 3,
    long: [-9, 9],
    bord: [8, 15],
    haut: [23, 25.4],
  },
  {
    piste: 'Corbeau',
    ou: { tous: 26, cote: 'deux' },
    n: 1,
    long: [-10, 10],
    bord: [8, 13],
    haut: [16, 21],
  },
  {
    piste: 'Ours',
    ou: { tous: 70, cote: 1 },
    n: 4,
    long: [-34, 34],
    bord: [9, 26],
    haut: [14, 21],
  },
  { piste: 'Chouettes', ou: 'dehors', n: 12, long: [-90, 50], bord: [9, 22], haut: [14, 21] },
  {
    piste: 'Bois Clair',
    ou: { tous: 22, cote: 'tour' },
    n: 1,
    long: [-3, 3],
    bord: [9, 13],
    haut: [13, 19],
  },
  {
    piste: 'Lucioles',
    ou: { tous: 85, cote: -1 },
    n: 3,
    long: [-14, 14],
    bord: [11, 20],
    haut: [14, 20],
  },
  // An avenue up to the chapel; below it the piste is open.
  {
    piste: 'La Chapelle',
    ou: { tous: 13, de: 1020, a: 1200, cote: 'deux' },
    n: 1,
    long: [0, 1],
    bord: [8, 9],
    haut: [14, 16],
  },
  {
    piste: 'La Chapelle',
    ou: { tous: 200, de: 200, a: 960, cote: 'tour' },
    n: 7,
    long: [-25, 25],
    bord: [9, 24],
    haut: [13, 20],
  },
  { piste: 'Bûcherons', ou: 'dehors', n: 14, long: [-70, 70], bord: [9, 24], haut: [15, 22] },
  // Vines in rows, with a wood at the end of each vineyard.
  ...[8, 14].map(
    (o): Bosquet => ({
      piste: 'Vignes',
      ou: { tous: 5, de: 200, cote: 'deux' },
      n: 1,
      long: [0, 0],
      bord: [o, o],
      haut: [3.4, 3.8],
    }),
  ),
  {
    piste: 'Vignes',
    ou: { tous: 170, de: 240, cote: 'tour' },
    n: 7,
    long: [-14, 14],
    bord: [17, 27],
    haut: [16, 22],
  },
  {
    piste: 'Mur',
    ou: { tous: 300, de: 260, cote: 'deux' },
    n: 4,
    long: [-20, 20],
    bord: [12, 26],
    haut: [15, 21],
  },
  {
    piste: 'Mur',
    ou: { tous: 75, de: 150, cote: -1 },
    n: 3,
    long: [-25, 25],
    bord: [9, 17],
    haut: [13, 19],
  },
  // No snow is groomed for this race: trees and stones show where it runs.
  {
    piste: 'MACBA',
    ou: { tous: 120, de: 300, cote: 'tour' },
    n: 6,
    long: [-18, 18],
    bord: [9, 20],
    haut: [15, 24],
  },
];

/** Half of the groomed width `s` metres down a piste. */
function demiLargeur(piste: TracePiste, s: number): number {
  for (let k = 1; ; k++) {
    const [a, b] = [piste[k - 1], piste[k]];
    const l = Math.hypot(b[0] - a[0], b[1] - a[1]);
    if (s <= l || k === piste.length - 1) return largSeg(a, b, s / l) / 2;
    s -= l;
  }
}

/** The place `s` metres down a piste and `o` metres outside its groomed edge, and the way out. */
export function auBord(piste: TracePiste, s: number, cote: Cote, o: number) {
  const { x, z, dx, dz } = enChemin(piste, s);
  const dehors = [-dz * cote, dx * cote] as const;
  const m = demiLargeur(piste, s) + o;
  return { x: x + dehors[0] * m, z: z + dehors[1] * m, dx, dz, dehors };
}

export interface Geant {
  x: number;
  z: number;
  /** Unit direction away from its piste. */
  dehors: readonly [number, number];
  haut: number;
}

/** Tall trees beside the pistes; whoever plants them leaves out those that stand in somebody's way. */
export function geants(voies: readonly TracePiste[]): Geant[] {
  const tire = creeTirage(20261230);
  return BOSQUETS.flatMap(({ piste: nom, ou, n, long, bord, haut }) => {
    const piste = pisteNommee(voies, nom);
    return stations(piste, ou).flatMap(({ s, cote }) =>
      Array.from({ length: n }, (): Geant => {
        const p = auBord(piste, s + hasardDans(long, tire), cote, hasardDans(bord, tire));
        return { x: p.x, z: p.z, dehors: p.dehors, haut: hasardDans(haut, tire) };
      }),
    );
  });
}
