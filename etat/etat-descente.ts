// Live state of the descent and of the race under way. Every folder reads it; `modes/`
// writes nearly all of it. What the sled itself counts (`elapsed`, `tRun`, `arrPrevR`) is in
// `etatLuge`.
import { duPas } from '../commun/essai';

/** Points in metres from the summit; what else they hold doesn't matter here. */
export type Chemin = readonly (readonly [x: number, z: number, ...unknown[]])[];

/** A marked run across the mountain, one entry of the race file. Points are [x, z] in metres. */
export interface Course {
  nom?: string;
  depart: [number, number];
  /** Unit directions in which start and finish are crossed. */
  dirD: [number, number];
  arrivee: [number, number];
  dirA: [number, number];
  /** Full width of the corridor. */
  largeur?: number;
  longueur?: number;
  /** The way, in one piece or several. Older files name stretches of pistes instead, or one piste. */
  chemins?: Chemin[];
  troncons?: { piste: number; i0: number; i1: number; inverse?: boolean }[];
  piste?: number;
  /** Rough way, for a race without pieces. */
  points?: Chemin;
}

/** A line to cross: its centre, the unit direction in which it counts, its width in metres. */
export interface Porte {
  x: number;
  z: number;
  dx: number;
  dz: number;
  largeur: number;
}

export const etatDescente = duPas({
  /** Slope of the descent, index into the slope tables. */
  versantCible: 0,
  /** Seconds: sum of the timed descents of this game. */
  totalDescentTime: 0,
  mavineGreeted: false,
  rudoGreeted: false,

  // Start gate. `chrono`: the descent is timed. `chrArme`: the next arch starts the time
  // without a question. `chrRefus`: the player said no for this descent.
  chrono: false,
  chrArme: false,
  chrRefus: false,
  /** The crossing test remembers a place: `chrPrevX`, `chrPrevZ`, in metres. */
  chrPrevOk: false,
  chrPrevX: 0,
  chrPrevZ: 0,

  // Races. An index of -1 means none.
  COURSES: [] as Course[],
  crEnCours: -1,
  crArme: -1,
  crPrev: null as { x: number; z: number } | null,
  /** Line of the timed run: x, z (metres), t (seconds), again and again. */
  crTrace: [] as number[],
  /** Its last point; far away when the line is new. */
  crTLx: 1e9,
  crTLz: 1e9,

  /** The descent that ended at the arrival panel was timed. */
  pdEtaitChrono: false,
  /** The camera waits for the rider's first move after a wipe. */
  camRetourAttendDepart: false,
});

/** Untimed again: the next arch asks its question. */
export function chronoRearme(): void {
  etatDescente.chrono = false;
  etatDescente.chrArme = false;
  etatDescente.chrRefus = false;
  etatDescente.chrPrevOk = false;
}
