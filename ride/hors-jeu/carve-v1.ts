// The game's first carve, which is physics alone: a turn opens with the square of the speed, a fast edge
// holds less, and turning only ever costs speed. Sleeps until `ENABLE_GLISSE_V2` is off.

import { clampv } from '../../commun/calcul';
import { CARVE_LEAN_MAX, lugeEcrite, VITESSE_MS } from '../../etat/etat-luge';
import { carveLeanPas } from '../glisse/carve-appui';
import {
  CARVE_SLIP_ANGLE,
  reglages as glisseV2,
  STEER_GRIP_V,
  tourneCarre,
} from '../glisse/glisse-v2';
import { pasLuge } from '../glisse/pas-luge';
import { G_JEU } from '../vol/saut';

export const reglages = {
  CARVE_LEAN_RATE: 0.07,
  /** The lean moves slower while the player asks for the other edge. */
  ENABLE_CHANGE_CARRE: true,
  /** What the edge holds at rest, in m/s². */
  CARVE_GRIP_ALAT: 13,
  /** It holds less at speed, down to the share `GRIP_V_MIN` at `GRIP_V_REF` m/s. */
  ENABLE_GRIP_VITESSE: true,
  GRIP_V_REF: 45,
  GRIP_V_MIN: 0.5,
  CARVE_OMEGA_MAX: 1.9,
  /** The path takes its time to turn. */
  ENABLE_TURN_INERTIA: true,
  TURN_INERTIA_RATE: 0.07,
  /** How far the nose turns in for each grip's worth that the turn asks beyond the grip, in radians. */
  CARVE_DRIFT_BETA: 0.5,
};

/** One step of the sled's lean toward `steer`. */
export function carveLeanV1(lean: number, steer: number): number {
  const { CARVE_LEAN_RATE, ENABLE_CHANGE_CARRE } = reglages;
  const changeK = ENABLE_CHANGE_CARRE ? glisseV2.CHANGE_CARRE_K : 1;
  return carveLeanPas(lean, steer, CARVE_LEAN_MAX, CARVE_LEAN_RATE, changeK);
}

/** Turn of the path in rad/s at `v` m/s, when the snow holds `accorde` m/s² sideways. */
export function omegaV1(accorde: number, v: number): number {
  return Math.min(reglages.CARVE_OMEGA_MAX, accorde / Math.max(3, v));
}

/** Share of its grip that an edge keeps at `v` m/s. */
function tenue(v: number): number {
  const { ENABLE_GRIP_VITESSE, GRIP_V_MIN, GRIP_V_REF } = reglages;
  return ENABLE_GRIP_VITESSE ? 1 - (1 - GRIP_V_MIN) * Math.min(1, v / GRIP_V_REF) : 1;
}

/** Turns path and nose for one step on the snow. */
export function carveV1Pas(): void {
  const e = lugeEcrite;
  const r = reglages;
  const v = pasLuge.vMS;
  e.carveLean = carveLeanV1(e.carveLean, pasLuge.steer);
  const carre = Math.abs(e.carveLean) / CARVE_LEAN_MAX;
  const cote = Math.sign(e.carveLean);

  const prise = r.CARVE_GRIP_ALAT * e.iceGrip * tenue(v);
  const demande = G_JEU * Math.tan(Math.abs(e.carveLean));
  const accorde = Math.min(demande, prise);
  const exces = (demande - accorde) / Math.max(1, prise);
  pasLuge.charge = demande / Math.max(1e-6, prise);

  const inertie = r.TURN_INERTIA_RATE * (1.35 - 0.35 * Math.min(1, v / STEER_GRIP_V));
  const beta = cote * (CARVE_SLIP_ANGLE * carre + r.CARVE_DRIFT_BETA * exces);
  tourneCarre(-cote * omegaV1(accorde, v), r.ENABLE_TURN_INERTIA ? inertie : 1, beta, 0.22);
  e.rtSkid = clampv(Math.max(exces, e.recU), 0, 1);
  e.rtBite = Math.min(1, carre);
  pasLuge.aLat = demande;
  pasLuge.faits.vCarre = e.s * VITESSE_MS;
}
