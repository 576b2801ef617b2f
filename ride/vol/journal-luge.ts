// What the ride notes for consoles and benches. Nothing in play reads it.

import { duPas } from '../../commun/essai';
import { muet } from '../../commun/muet';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge } from '../../etat/etat-luge';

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
});

/**
 * Why the sled left the snow or stayed on it, counted until an author starts anew. `…N`, `…Som` and
 * `…Max` are number, sum and maximum of a quantity.
 */
export const _dlR = {
  /** Steps in which the sled could have taken off: it left a climb, or the rider jumped. */
  cretes: 0,
  /** Rise of the lip in metres per step, whole and without the general slope. */
  ...{ lipN: 0, lipSom: 0, lipMax: 0 },
  ...{ bpN: 0, bpSom: 0, bpMax: 0, bpPasse: 0 },
  /** How much the last landing still presses the sled down. */
  ...{ landN: 0, landSom: 0, landMax: 0 },
  /** What the ground's curve asks, over what gravity holds. */
  ...{ cnN: 0, cnSom: 0, cnMax: 0, cnPasse: 0 },
  /** The first lock that kept it down: too soon after the start, on a rail, just landed. */
  ...{ refusTRun: 0, refusSlide: 0, refusLand: 0 },
  /** Past all locks: the vertical speed that the take-off would have. */
  ...{ vyN: 0, vySom: 0, vyMax: 0 },
  ok: 0,
  /** Steps on the snow, and those that led up. */
  ...{ gvN: 0, gvPos: 0 },
};

export function noteDecollage(quoi: 'lip' | 'bp' | 'land' | 'cn' | 'vy', v: number): void {
  _dlR[`${quoi}N`]++;
  _dlR[`${quoi}Som`] += v;
  _dlR[`${quoi}Max`] = Math.max(_dlR[`${quoi}Max`], v);
}

let panneauSauts: (() => void) | undefined;

/** Hands over the panel that shows measured flights. */
export function panneauSautsInstalle(maj: () => void): void {
  panneauSauts = maj;
}

/** After a measured flight, a new start and a change of the flight's weight. */
export function _sautHudMaj(): void {
  try {
    panneauSauts?.();
  } catch (e) {
    muet(e, 'sauts:panneau');
  }
}

/** Images that the ring below keeps: a minute. */
export const BONDS_N = 3600;
/** Where the sled was shown on the snow: height, place on the map, milliseconds since the page began. */
export const vecu = {
  _bondsY: new Float32Array(BONDS_N),
  _bondsU: new Float32Array(BONDS_N),
  _bondsV: new Float32Array(BONDS_N),
  _bondsT: new Float64Array(BONDS_N),
  _bondsI: 0,
  _bondsPlein: false,
};

/** Each image in which the sled sits on the snow, `y` metres high. */
export function _bondsNote(y: number): void {
  if (!etatJeu.playing || etatJeu.paused) return;
  const i = vecu._bondsI;
  vecu._bondsY[i] = y;
  vecu._bondsU[i] = etatLuge.rx;
  vecu._bondsV[i] = etatLuge.rz;
  vecu._bondsT[i] = performance.now();
  vecu._bondsI = (i + 1) % BONDS_N;
  if (vecu._bondsI === 0) vecu._bondsPlein = true;
}
