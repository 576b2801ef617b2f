// What the ride notes for consoles and benches. Nothing in play reads it.

import { duPas } from '../../commun/essai';

export const sondeLuge = duPas({
  /** The player's lean is replaced by this value while it isn't null. */
  _fp: null as number | null,
  /** Climb of the ground under the sled in the last step, in metres, whole and without the slope. */
  groundVel: 0,
  bumpVel: 0,
  /** What the ground's curve asks at this speed, and what gravity holds, in m/s². */
  centri: 0,
  gN: 0,
  /** Curve of the ground along the nose at the last step on it, in 1/m. */
  courbure: 0,
  /** Jumps asked for just after a lip that still counted, and what the last one gave. */
  coyoteN: 0,
  coyoteVy: 0,
  /** Strength of the flick in the last step, before a jump spent it. */
  flick: 0,
  /** Last take-off: `vy` in metres per step, which kind, and how many there were. */
  vy: 0,
  launchKind: '—',
  launchN: 0,
  /** Good pumps since the page was loaded, and how many of them showed their effect. */
  _pumpN: 0,
  _pumpFxN: 0,
  /** Called after each step on the snow, and at each landing, while an author surveys them. */
  _fNote: null as ((landing: boolean) => void) | null,
  /** Called after each measured flight, for whoever shows it. */
  _sautHudMaj: null as (() => void) | null,
});
