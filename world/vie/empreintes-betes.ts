// Fresh prints of animals: the newest ones, which the tracks paint into the snow until they fade.
import type { Empreinte } from '../../effects/traces/contexte';
import { neigeMarquee } from '../../effects/traces/traces-neige';

export const PRINT_MAX = 3072;
/** Seconds. */
const PRINT_LIFE = 14;
/** Metres between two prints, and between the left and the right file. */
export const PRINT_STEP = 0.67;
const PRINT_TRACK_W = 0.26;
/** No two prints are quite alike: spread of their depth, and of their heading in radians. */
const PRINT_OP_JIT = 0.28;
const PRINT_YAW_JIT = 0.13;

/** Read in place by the tracks. */
export const prints: (Empreinte | null)[] = Array.from({ length: PRINT_MAX }, () => null);
/** Records are written again and again, so that a gallop leaves no garbage. */
const fiches: Empreinte[] = prints.map(() => ({ x: 0, z: 0, yaw: 0, life: 0, dur: 0, op: 1 }));
let _printHead = 0;

const ecart = (): number => 2 * Math.random() - 1;

/**
 * Sets a paw down at a place in metres. `dir`: heading on the map, along (cos, sin); `cote`: -1 left,
 * 1 right. A lasting print stays until its place in the ring is needed.
 */
export function dropPrint(x: number, z: number, dir: number, cote: number, reste = false): void {
  const p = fiches[_printHead];
  p.x = x - (Math.sin(dir) * PRINT_TRACK_W * cote) / 2;
  p.z = z + (Math.cos(dir) * PRINT_TRACK_W * cote) / 2;
  p.yaw = Math.atan2(Math.cos(dir), Math.sin(dir)) + PRINT_YAW_JIT * ecart();
  p.op = 1 + PRINT_OP_JIT * ecart();
  p.life = 0;
  p.dur = reste ? Number.POSITIVE_INFINITY : PRINT_LIFE;
  prints[_printHead] = p;
  neigeMarquee(p.x, p.z, PRINT_STEP / 2);
  _printHead = (_printHead + 1) % PRINT_MAX;
}

/** Each image: prints fade in a pause too. */
export function updatePrints(dt: number): void {
  for (let i = 0; i < PRINT_MAX; i++) {
    const p = prints[i];
    if (!p) continue;
    p.life += dt;
    if (p.life >= p.dur) prints[i] = null;
  }
}

/** Counts the way of one animal and sets its paws down, left and right in turn. */
export interface Foulee {
  /** Metres since the last print. */
  m: number;
  cote: number;
}

export function foule(f: Foulee, m: number, x: number, z: number, dir: number): void {
  f.m += m;
  if (f.m <= PRINT_STEP) return;
  f.m = 0;
  f.cote = -f.cote;
  dropPrint(x, z, dir, f.cote);
}
