// Flight: a weight of its own, a path that the player can bend a little, a body that tilts to meet
// the landing.

import { worldMeters } from '../../commun/coordonnees';
import { compteS, lugeEcrite, MOVE_SCALE, PAS_S } from '../../etat/etat-luge';
import { pasLuge } from '../glisse/pas-luge';
import { GRAVITE_DEFAUT, vgravDe } from './ollie';
import { G_SCALE, G_WORLD } from './saut';

/** Weight of flight, as a factor of the earth's, and what it takes from `vy` in each step. */
export let G_SCALE_VOL = G_SCALE * GRAVITE_DEFAUT;
export let VGRAV = vgravDe(G_SCALE_VOL, G_WORLD);

/** `facteur`: of the world's weight. Steering and pumping keep theirs. */
export function poidsVol(facteur: number): void {
  G_SCALE_VOL = G_SCALE * facteur;
  VGRAV = vgravDe(G_SCALE_VOL, G_WORLD);
}

export const reglages = {
  ENABLE_AIR_CONTROL: true,
  /** Turn of the flight at full stick, in rad/s. */
  AIR_CTRL_RATE: 0.4,
  /** Tilt that the body adds to the sled, in radians. */
  AIR_PITCH_CTRL: 0.25,
};

/** Forward metres in one step at speed `s`. */
export function metresPas(s: number): number {
  return s * MOVE_SCALE * worldMeters;
}

/** The stick bends the flight; speed stays. */
export function controleAerienPas(): void {
  const e = lugeEcrite;
  if (!reglages.ENABLE_AIR_CONTROL || !e.airborne || Math.abs(pasLuge.steer) <= 0.02) return;
  const d = -pasLuge.steer * reglages.AIR_CTRL_RATE * PAS_S;
  const vx = e.airVx;
  e.airVx = vx * Math.cos(d) + e.airVz * Math.sin(d);
  e.airVz = e.airVz * Math.cos(d) - vx * Math.sin(d);
}

/** One step of the flight over ground at height `gy`. */
export function volPas(gy: number): void {
  const e = lugeEcrite;
  e.vy -= VGRAV;
  e.ry += e.vy;
  const pente = Math.atan2(-e.vy, Math.max(0.001, metresPas(e.s)));
  e.simPitch += (pente + e.pWeight * reglages.AIR_PITCH_CTRL - e.simPitch) * 0.25;
  e.airT = compteS(e.airT);
  e.airPeak = Math.max(e.airPeak, e.ry - gy);
}
