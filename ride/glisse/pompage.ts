// Pumping, the player's main source of speed: lean back to charge, push forward fast on a bump or
// in a hollow. The same stroke charges the jump, which the vertical step spends.

import { Vector3 } from 'three';
import { smooth } from '../../commun/calcul';
import { duPas } from '../../commun/essai';
import { reglages as effets } from '../../effects/particules/effets-jeu';
import { playVfx, vfxLoaded } from '../../effects/particules/lecteur-vfx';
import { etatLuge, lugeEcrite, PAS_S, VITESSE_MS } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { olliePoseTampon } from '../vol/ollie';
import { LAND_COMP_READY, seuilPop } from '../vol/ollie-reglages';
import { fxReward } from './elans';
import { pasLuge } from './pas-luge';

/** Pumps that arm the GO. The third good one fills the gauge. */
export const GLIDE_PUMP_REQ = 2.5;

/** Least way down and least push that make a good pump. */
export const DESCENTE_MIN = 0.03;
export const POUSSEE_MIN = 0.2;

export const reglages = {
  ENABLE_PUMP: true,
  PUMP_GAIN: 0.0068,
  /** Seconds in which leaning back fills the charge, and how much of it is lost in one. */
  PUMP_CHARGE_TIME: 0.55,
  PUMP_CHARGE_DECAY: 1.3,
  /** Off, a lean that is merely held pumps too. */
  PUMP_ANALOG_PUSH: true,
  PUMP_PUSH_GAIN: 6,
  PUMP_PUSH_DECAY: 0.86,
  /** Slower than this, a push forward is a change of posture. */
  FLICK_RATE_FLOOR: 0.05,
  ENABLE_OLLIE_POSE_TAMPON: true,
  ENABLE_PERFECT_BOOST: true,
  /** Curvature of a bump in 1/m: the least that counts, and a full one. */
  BUMP_MIN: 0.008,
  BUMP_PLEIN: 0.018,
  ENABLE_PUMP_DOSE: true,
  /** Each good pump counts one, whatever the size of the bump. */
  ENABLE_PUMP_UN_POUR_UN: true,
};

/** Seconds between two good pumps. */
export const REPOS_S = 0.8;
/** Strongest flick that counts. */
export const POP_MAX = 1.2;
const DERRIERE = new Vector3(0, 0.4, -0.55);

const tampon = duPas({ tampon: 0, pop: 0, libere: false });

/** How hard the rider pushes forward, 0 to 1. */
export function pousse(): number {
  return reglages.PUMP_ANALOG_PUSH ? etatLuge.pumpPush : Math.max(0, etatLuge.pWeight);
}

/** Enough good pumps for the GO. */
export function goArme(): boolean {
  return etatLuge.pumpStreak >= GLIDE_PUMP_REQ;
}

/** Charge, stroke, the speed of the hollow and the strength of a jump. */
export function pompagePas(): void {
  const e = lugeEcrite;
  const r = reglages;
  pasLuge.pompe = 0;
  if (!r.ENABLE_PUMP) return;
  const arriere = Math.max(0, -e.pWeight);
  e.pPopCharge =
    arriere > 0.02
      ? Math.min(1, e.pPopCharge + (arriere * PAS_S) / r.PUMP_CHARGE_TIME)
      : Math.max(0, e.pPopCharge - r.PUMP_CHARGE_DECAY * PAS_S);

  const elan = Math.max(0, e.pWeight) - Math.max(0, e.pPrevWeight) - r.FLICK_RATE_FLOOR;
  const coup = e.pumpSuppress > 0 ? 0 : Math.max(0, elan);
  e.pumpPush = Math.min(1, e.pumpPush * r.PUMP_PUSH_DECAY + coup * r.PUMP_PUSH_GAIN);
  const charge = 0.3 + 0.9 * e.pPopCharge;
  const creux = Math.max(0, pasLuge.courbure);
  pasLuge.pompe = r.PUMP_GAIN * e.s * VITESSE_MS * creux * pousse() * charge;

  e.crestPop = Math.min(POP_MAX, e.crestPop * 0.82 + coup * (0.1 + 1.1 * e.pPopCharge));
  if (r.ENABLE_OLLIE_POSE_TAMPON) {
    const bloque = e.landComp >= LAND_COMP_READY;
    olliePoseTampon(e.olliePoseTampon, e.crestPop, bloque, seuilPop(), tampon);
    e.olliePoseTampon = tampon.tampon;
    e.crestPop = tampon.pop;
  } else e.olliePoseTampon = 0;
  pasLuge.flick = e.crestPop;
  e.pPrevWeight = e.pWeight;
}

/** Slightest bump that counts, in 1/m. */
export function courbureMini(): number {
  return reglages.ENABLE_PUMP_DOSE ? reglages.BUMP_MIN * 0.5 : reglages.BUMP_MIN;
}

/** How much a push on this bump counts: 0 when it isn't a good pump, at most 1. */
function qualitePompe(courbure: number, push: number, downhill: number): number {
  const r = reglages;
  const seuil = courbureMini();
  const bosse = Math.abs(courbure);
  if (downhill <= DESCENTE_MIN || push <= POUSSEE_MIN || bosse <= seuil) return 0;
  if (r.ENABLE_PUMP_UN_POUR_UN || !r.ENABLE_PUMP_DOSE) return 1;
  return smooth(seuil, r.BUMP_PLEIN, bosse) * Math.min(1, push / 0.75);
}

/** The white blast behind the sled; null when it can't play. */
export const effetPompe = () => playVfx('pumpfx', DERRIERE, { parent: etatVue.rider, dur: 2 });

/** A push on a bump while riding downhill: speed at once, and a step toward the GO. */
export function bonnePompePas(): void {
  const e = lugeEcrite;
  // The push that sets the sled off is no pump, even where the start stands on a bend of the snow.
  if (!e.started) e.pumpRewardCD = REPOS_S;
  else if (e.pumpRewardCD > 0) e.pumpRewardCD -= PAS_S;
  if (!reglages.ENABLE_PERFECT_BOOST || e.airborne || !e.started || e.pumpRewardCD > 0) return;
  const push = pousse();
  const q = qualitePompe(pasLuge.courbure, push, pasLuge.profil.downhill);
  if (q <= 0) return;
  e.pumpRewardCD = REPOS_S;
  fxReward(Math.min(1, 0.45 + 0.55 * push) * (0.35 + 0.65 * q));
  const { faits } = pasLuge;
  faits.bonnePompe = true;
  faits.effetPompe = effets.ENABLE_PUMP_FX && vfxLoaded('pumpfx') && effetPompe() !== null;
  e.pumpStreak = Math.min(GLIDE_PUMP_REQ, e.pumpStreak + q);
  e.glideBump = 1;
}
