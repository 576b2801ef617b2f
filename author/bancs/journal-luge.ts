// Journal of the ride for consoles and benches: why the sled left the snow or stayed on it, what the
// last jumps and landings were, and where the shown sled has been. Nothing in play reads it.

import { duPas } from '../../commun/essai';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge, surNeige } from '../../etat/etat-luge';
import { pasLuge } from '../../ride/glisse/pas-luge';
import {
  courbeDemande,
  courbeTient,
  plancherEnvol,
  reglages as vol,
} from '../../ride/vol/pas-vertical';

export const sondeLuge = duPas({
  /** Climb of the ground at the last step on it, in metres, whole and without the slope. */
  groundVel: 0,
  bumpVel: 0,
  /** What the ground's curve asked there at this speed, and what gravity held, in m/s². */
  centri: 0,
  gN: 0,
  /** Jumps asked for just after a lip that still counted, and what the last one gave. */
  coyoteN: 0,
  coyoteVy: 0,
  /** Last take-off: `vy` in metres per step, which kind, and how many there were. */
  vy: 0,
  launchKind: '—',
  launchN: 0,
  /** Good pumps since the page was loaded, and how many of them showed their effect. */
  pumpN: 0,
  pumpFxN: 0,
  /** Called after each step on the snow, and at each landing, while an author surveys them; `v` in m/s. */
  fNote: null as ((landing: boolean, v: number) => void) | null,
});

/**
 * Why the sled left the snow or stayed on it, counted until an author starts anew. `…N`, `…Som` and
 * `…Max` are number, sum and maximum of a quantity.
 */
export const dlR = {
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

function note(quoi: 'lip' | 'bp' | 'land' | 'cn' | 'vy', v: number): void {
  dlR[`${quoi}N`]++;
  dlR[`${quoi}Som`] += v;
  dlR[`${quoi}Max`] = Math.max(dlR[`${quoi}Max`], v);
}

/** Last line of a simulation step: reads what the others have left. */
export function journalPas(): void {
  const s = sondeLuge;
  const { faits, auSol } = pasLuge;
  if (auSol) noteSol();
  if (faits.vyEnvol !== null) {
    s.vy = faits.vyEnvol;
    s.launchN++;
    s.launchKind = faits.elan ?? 'RAIL';
  }
  if (faits.vyTardif !== null) {
    s.coyoteVy = faits.vyTardif;
    s.coyoteN++;
  }
  if (faits.bonnePompe) s.pumpN++;
  if (faits.effetPompe) s.pumpFxN++;
  if (faits.vCarre !== null) s.fNote?.(false, faits.vCarre);
  if (faits.vPose !== null) s.fNote?.(true, faits.vPose);
}

function noteSol(): void {
  const s = sondeLuge;
  const p = pasLuge;
  s.groundVel = p.montee;
  s.bumpVel = p.montee - etatLuge.trend;
  s.centri = courbeDemande();
  s.gN = courbeTient();
  dlR.gvN++;
  if (p.montee > 0) dlR.gvPos++;
  if (p.levre !== null) {
    note('lip', p.levre);
    note('bp', p.levreBosse);
    if (vol.LAUNCH_VY_GAIN * p.levreBosse > plancherEnvol()) dlR.bpPasse++;
  }
  if (p.occasion) noteOccasion();
}

function noteOccasion(): void {
  const { centri, gN } = sondeLuge;
  const { verrou, vyOffert, faits } = pasLuge;
  dlR.cretes++;
  note('land', etatLuge.landComp);
  note('cn', centri / gN);
  if (centri > gN) dlR.cnPasse++;
  if (verrou) dlR[`refus${verrou}`]++;
  else {
    note('vy', vyOffert);
    if (faits.vyEnvol !== null) dlR.ok++;
  }
}

/** Images that the ring below keeps: a minute. */
export const BONDS_N = 3600;
/** Where the sled was shown on the snow: height, place on the map, milliseconds since the page began. */
export const vecu = {
  bondsY: new Float32Array(BONDS_N),
  bondsU: new Float32Array(BONDS_N),
  bondsV: new Float32Array(BONDS_N),
  bondsT: new Float64Array(BONDS_N),
  bondsI: 0,
  bondsPlein: false,
};

/** Each image: the sled is shown `y` metres high. */
export function bondsNote(y: number): void {
  if (!etatJeu.playing || etatJeu.paused || !surNeige()) return;
  const i = vecu.bondsI;
  vecu.bondsY[i] = y;
  vecu.bondsU[i] = etatLuge.rx;
  vecu.bondsV[i] = etatLuge.rz;
  vecu.bondsT[i] = performance.now();
  vecu.bondsI = (i + 1) % BONDS_N;
  if (vecu.bondsI === 0) vecu.bondsPlein = true;
}
