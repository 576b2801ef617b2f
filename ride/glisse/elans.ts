// Speed given outright: by a good pump, by the GO that three of them arm, by running onto a
// kicker. Drag alone brings it down again.

import { playPoof } from '../../audio/sons-luge';
import { clampv } from '../../commun/calcul';
import { wX, wZ } from '../../commun/coordonnees';
import { muet } from '../../commun/muet';
import { burstLanding } from '../../effects/gerbe/neige-atterrissage';
import { boostPret, goFlameBurst } from '../../effects/particules/effets-jeu';
import { lugeEcrite, MAX_SPEED, PAS_S } from '../../etat/etat-luge';
import { hJeuU } from '../appuis/sol-jouable';
import { solSurSurfaces } from '../appuis/surfaces-portantes';
import { surfacesKicker } from '../appuis/tremplins-poses';
import { pasLuge } from './pas-luge';
import { reglages as caps, gainPlafonne } from './vitesse-plafond';

/** Speed that a kicker adds, once each time the sled runs onto it. */
export const TREMPLIN_BOOST = 0.26;

export const reglages = {
  /** A pump adds energy: much at low speed, less when the sled is fast. Off, always the same. */
  ENABLE_PUMP_ENERGIE: true,
  PUMP_ENERGIE: 0.603,
  PUMP_REWARD_SPEED: 0.21,
  PUMP_REWARD_CAP: 1.4,
  BOOST_GO_GAIN: 0.78,
  /** Highest speed that the GO and kickers give, as a share of `MAX_SPEED`. */
  BOOST_GO_PLAFOND: 1.62,
  /** Seconds for which the gauge keeps saying GO after the press. */
  BOOST_FLASH_S: 0,
  ENABLE_GO_FLAMES: true,
  ENABLE_TREMPLIN_BOOST: true,
};

/** Speed after a pump of strength `pf`, 0 to 1. */
export function vitessePompee(s: number, pf: number): number {
  const r = reglages;
  const force = clampv(pf, 0, 1);
  const voulue = r.ENABLE_PUMP_ENERGIE
    ? Math.min(Math.sqrt(s * s + r.PUMP_ENERGIE * (0.5 + 0.5 * force)), s + 2 * r.PUMP_REWARD_SPEED)
    : s + r.PUMP_REWARD_SPEED * (1 + force);
  return gainPlafonne(s, voulue, MAX_SPEED * r.PUMP_REWARD_CAP, caps.ENABLE_BOOST_EXCEDENT);
}

export function fxReward(pf: number): void {
  lugeEcrite.s = vitessePompee(lugeEcrite.s, pf);
}

function pousseFort(gain: number): void {
  lugeEcrite.s = Math.min(MAX_SPEED * reglages.BOOST_GO_PLAFOND, lugeEcrite.s + gain);
}

function joue(effet: () => void, lieu: string): void {
  try {
    effet();
  } catch (e) {
    muet(e, lieu);
  }
}

/** Is the sled on a kicker's deck, more than 5 cm above the snow? */
function surTremplin(u: number, v: number): boolean {
  const deck = solSurSurfaces(surfacesKicker(), wX(u), wZ(v), -Infinity);
  return deck > -Infinity && deck > hJeuU(u, v) + 0.05;
}

export function elanTremplinPas(): void {
  const e = lugeEcrite;
  const actif = reglages.ENABLE_TREMPLIN_BOOST && e.started && !e.airborne;
  const dessus = actif && surTremplin(e.rx, e.rz);
  if (dessus && !e.surTremplin) {
    pousseFort(TREMPLIN_BOOST);
    joue(() => playPoof(0.35), 'elans:tremplin');
  }
  e.surTremplin = dessus;
}

/** The GO answers a fresh press on the snow; `arme`: the gauge is full. */
export function elanGoPas(arme: boolean): void {
  const e = lugeEcrite;
  const presse = pasLuge.go && !e.rtPrev;
  e.rtPrev = pasLuge.go;
  if (!presse || !arme || !e.started || e.airborne) return;
  e.pumpStreak = 0;
  pousseFort(reglages.BOOST_GO_GAIN);
  e.boostBlurOn = true;
  e.pumpBlur = 1;
  e.glideBump = 1.8;
  e.boostFlash = reglages.BOOST_FLASH_S;
  joue(effetsGo, 'elans:go');
}

function effetsGo(): void {
  playPoof(0.6);
  if (!boostPret()) burstLanding(1.3);
  if (reglages.ENABLE_GO_FLAMES) goFlameBurst();
}

/** Once an image, `dt` seconds long: what boosts and hits leave in the picture fades. */
export function elansImage(dt: number): void {
  const e = lugeEcrite;
  const n = dt / PAS_S;
  e.boostFlash = Math.max(0, e.boostFlash - dt);
  e.glideBump = e.glideBump > 0.02 ? e.glideBump * 0.85 ** n : 0;
  e.camShake = e.camShake > 0.002 ? e.camShake * 0.85 ** n : 0;
  e.pumpBlur = e.boostBlurOn ? e.pumpBlur * 0.965 ** n : 0;
  if (e.pumpBlur > 0.03) return;
  e.pumpBlur = 0;
  e.boostBlurOn = false;
}
