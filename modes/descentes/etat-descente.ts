// Live state of the descent and of the race under way. Every folder reads it; only `modes/`
// writes it. What the sled itself counts (`elapsed`, `_tRun`, `_arrPrevR`) is in `etatLuge`.
import { duPas } from '../../commun/essai';
import { POST_AXES } from '../../terrain/formes/versants';
import type { Course } from '../courses/course';

export const etatDescente = duPas({
  /** Slope of the descent, index into the slope tables. */
  versantCible: 0,
  /** Seconds: sum of the timed descents of this game. */
  _totalDescentTime: 0,
  _mavineGreeted: false,
  _rudoGreeted: false,

  // Start gate. `_chrono`: the descent is timed. `_chrArme`: the next arch starts the time
  // without a question. `_chrRefus`: the player said no for this descent.
  _chrono: false,
  _chrArme: false,
  _chrRefus: false,
  /** The crossing test remembers a place: `_chrPrevX`, `_chrPrevZ`, in metres. */
  _chrPrevOk: false,
  _chrPrevX: 0,
  _chrPrevZ: 0,

  // Races. An index of -1 means none.
  COURSES: [] as Course[],
  _crEnCours: -1,
  _crArme: -1,
  _crPrev: null as { x: number; z: number } | null,
  /** Line of the timed run: x, z (metres), t (seconds), again and again. */
  _crTrace: [] as number[],
  /** Its last point; far away when the line is new. */
  _crTLx: 1e9,
  _crTLz: 1e9,

  /** The descent that ended at the arrival panel was timed. */
  _pdEtaitChrono: false,
  /** The camera waits for the rider's first move after a wipe. */
  _camRetourAttendDepart: false,
});

/** Angle of the current slope's axis in radians; downhill is (cos, sin) in x, z. */
export function axeDuVersant(): number {
  return POST_AXES[etatDescente.versantCible] ?? POST_AXES[0];
}

/** Untimed again: the next arch asks its question. */
export function _chronoRearme(): void {
  etatDescente._chrono = false;
  etatDescente._chrArme = false;
  etatDescente._chrRefus = false;
  etatDescente._chrPrevOk = false;
}
