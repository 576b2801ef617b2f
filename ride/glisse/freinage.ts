// Brake. Straight back is a snowplough; back and to one side, the sled skids on its edges toward
// that side. The brake takes the same speed each second, so it really stops the sled on any slope.

import { clampv, doux } from '../../commun/calcul';
import { etatLuge, lugeEcrite, PAS_S } from '../../etat/etat-luge';
import { angleProche } from '../../terrain/formes/versants';
import { pasLuge } from './pas-luge';

/** What turning may ask of the edge without costing speed, in m/s². */
export const TURN_CARVE_ALAT = 4;

export const reglages = {
  ENABLE_BRAKE_DRIFT: true,
  /** How far the stick must be pulled to count as held. */
  BRAKE_ENGAGE: 0.35,
  /** Seconds in which the stick's brake comes in. */
  BRAKE_RAMP: 0.12,
  /** Seconds of braking after which the rider stands up. */
  POSTURE_DELAY: 0.15,
  BRAKE_STAND_RATE: 0.08,
  /** Seconds after a brake in which standing up again is no pump. */
  PUMP_SUPPRESS: 0.35,
  /** Turn of the path in rad/s, and of the nose against it in radians, at full drift. */
  BD_TURN: 1.7,
  BD_BETA: 0.3,
  /** What the scraping edges add to the cost of the turn, in m/s². */
  BD_LAT: 11,
  /** Off, the brake weakens as the sled slows. */
  ENABLE_BRAKE_COULOMB: true,
  BD_MU: 1.2,
  BD_DECEL: 0.014,
  /** Speed that the key takes in a step on top of that, nearly as much again. */
  FREIN_TOUCHE: 0.012,
  /** Planted edges also hold the sled against sliding sideways. */
  ENABLE_BRAKE_HOLD: true,
  /** Speed lost in a step for each m/s² above `TURN_CARVE_ALAT`. */
  TURN_SCRUB_K: 0.0012,
};

/** Times the held stick; the rider stands up, and pumping waits. */
export function tenueFreinPas(): void {
  const e = lugeEcrite;
  const r = reglages;
  const tenu = e.started && !e.airborne && pasLuge.pad.brakeStick > r.BRAKE_ENGAGE;
  e.brakeHoldT = tenu ? e.brakeHoldT + PAS_S : 0;
  const debout = e.brakeHoldT > r.POSTURE_DELAY ? r.BRAKE_STAND_RATE : -r.BRAKE_STAND_RATE;
  e.brakeStandRaw = clampv(e.brakeStandRaw + debout, 0, 1);
  e.brakePosture = doux(e.brakeStandRaw);
  e.pumpSuppress = tenu ? r.PUMP_SUPPRESS : Math.max(0, e.pumpSuppress - PAS_S);
}

/** How far the brake is engaged: the key at once, the stick over a moment. */
function engagement(): number {
  const stick = pasLuge.pad.brakeStick * Math.min(1, etatLuge.brakeHoldT / reglages.BRAKE_RAMP);
  return Math.max(stick, pasLuge.freinTouche);
}

export function derapageFreinPas(): void {
  const e = lugeEcrite;
  const r = reglages;
  const actif = r.ENABLE_BRAKE_DRIFT && !e.airborne;
  let frein = actif ? engagement() : 0;
  if (frein <= 0.03) frein = 0;
  // Until the sled sets off, its path turns with its nose: skidding, it would spin.
  const cote = e.started ? pasLuge.steer * frein : 0;
  const elan = Math.min(1, pasLuge.vMS / 6);
  if (frein > 0) {
    e.tyaw -= cote * r.BD_TURN * elan * PAS_S;
    e.ryaw += 0.22 * angleProche(e.tyaw - cote * r.BD_BETA - e.ryaw);
    pasLuge.aLat += Math.abs(cote) * r.BD_LAT * elan;
  }
  pasLuge.frein = frein;
  pasLuge.freinDecel = r.BD_DECEL * 2 * frein * (0.4 + 0.6 * elan);
  e.bdSide += (cote - e.bdSide) * 0.3;
  e.bdDig += (frein - e.bdDig) * 0.3;
}

/** Speed that this step's turning costs. */
export function coutVirage(aLat: number): number {
  return reglages.TURN_SCRUB_K * Math.max(0, aLat - TURN_CARVE_ALAT);
}

/** Speed that the brake takes in this step; `pesee` is the cosine of the slope. */
export function decelerationFrein(pesee: number, poids: number): number {
  if (etatLuge.airborne) return 0;
  const r = reglages;
  const carres = r.ENABLE_BRAKE_COULOMB
    ? r.BD_MU * poids * pesee * pasLuge.frein
    : pasLuge.freinDecel;
  return r.FREIN_TOUCHE * pasLuge.freinTouche + carres;
}

/** Share of the slide down the slope that a braking sled still makes. */
export function tenueLaterale(): number {
  return reglages.ENABLE_BRAKE_HOLD ? 1 - etatLuge.bdDig : 1;
}
