// Steering on the snow. The stick tilts the sled on its edge, the edge asks for a turn, the snow
// grants it up to a limit. A clean carve gives speed, linked turns give more; past the limit the
// tail slides out, the sled turns sharper and pays with speed.

import { clampv, lerpv } from '../../commun/calcul';
import { wX, wZ } from '../../commun/coordonnees';
import {
  etatLuge,
  G2_LEAN_MAX,
  lugeEcrite,
  MAX_SPEED,
  PAS_S,
  VITESSE_MS,
} from '../../etat/etat-luge';
import { gradAt } from '../../terrain/dessin/pente';
import { angleProche } from '../../terrain/formes/versants';
import { iceFactorAt } from '../../terrain/neige/glace-ici';
import { hJeuU } from '../appuis/sol-jouable';
import { penteSurSurfaces } from '../appuis/surfaces-portantes';
import { surfacesRoche } from '../appuis/tremplins-poses';
import { G_JEU } from '../vol/saut';
import { carveLeanPas } from './carve-appui';
import { TURN_CARVE_ALAT } from './freinage';
import { pasLuge } from './pas-luge';
import { reglages as caps, gainPlafonne } from './vitesse-plafond';

/** Slip of the nose in a clean carve at full lean, in radians. */
export const CARVE_SLIP_ANGLE = 0.1;
/** Speed from which the turn answers at its slowest, in m/s. */
export const STEER_GRIP_V = 14;

export const reglages = {
  /** Off, the stick turns the sled like a wheel, also on the snow. */
  ENABLE_CARVE_MODEL: true,
  ENABLE_CHANGE_CARRE_V2: true,
  /** The lean moves this much slower while the player asks for the other edge. */
  CHANGE_CARRE_K: 0.45,
  G2_LEAN_RATE: 0.115,
  /** What the edge holds on snow, in m/s². */
  G2_GRIP: 16,
  /** 1 would be real physics: turns would open too much at speed. */
  G2_V_POW: 0.895,
  G2_V_REF: 6,
  G2_OMEGA_MAX: 2.2,
  G2_DRIFT_OMEGA: 1.7,
  G2_YAW_RATE: 0.165,
  G2_DRIFT_BETA: 0.75,
  G2_DRIFT_SCRUB: 2.4,
  G2_CARVE_GAIN: 0.0005,
  /** Linked turns that still raise the gain, what they add, and seconds until one is forgotten. */
  G2_FLOW_MAX: 4,
  G2_FLOW_K: 0.42,
  G2_FLOW_DECAY: 1.15,
  /** Share of full lean from which an edge counts as engaged. */
  G2_FLOW_MIN_LEAN: 0.42,
  G2_CAP: 1.06,
  /** Speed given back when the edge grips again after a real slip. */
  G2_EXIT_KICK: 0.02,
  FALL_ALIGN: 0.02,
  /** Seconds for which a player who has steered keeps the line. */
  FALL_ALIGN_HOLD: 3,
  FALL_ALIGN_MAX: 0.0025,
};

export function carreActive(): boolean {
  return reglages.ENABLE_CARVE_MODEL;
}

/** One step of the sled's lean toward `steer`. */
export function carveLeanV2(lean: number, steer: number): number {
  const r = reglages;
  const changeK = r.ENABLE_CHANGE_CARRE_V2 ? r.CHANGE_CARRE_K : 1;
  return carveLeanPas(lean, steer, G2_LEAN_MAX, r.G2_LEAN_RATE, changeK);
}

/** Ice takes most of the grip away. */
export function adherencePas(): void {
  pasLuge.glace = iceFactorAt(etatLuge.rx, etatLuge.rz);
  lugeEcrite.iceGrip = 1 - 0.92 * pasLuge.glace;
}

/**
 * Turn of the path in rad/s at `v` m/s, when the snow holds `accorde` m/s² sideways. A tail that
 * slides turns it faster, `pivot` times.
 */
export function omegaCarre(accorde: number, v: number, pivot = 1): number {
  const r = reglages;
  const rayon = Math.max(r.G2_V_REF, v) ** r.G2_V_POW;
  return Math.min(r.G2_OMEGA_MAX, (accorde / rayon) * pivot);
}

/**
 * Turns the path toward `omega` rad/s and the nose `beta` radians away from it. Each takes its share of
 * the way.
 */
export function tourneCarre(omega: number, reponse: number, beta: number, nez: number): void {
  const e = lugeEcrite;
  e.yawRate += (omega - e.yawRate) * Math.min(1, reponse);
  e.tyaw += e.yawRate * PAS_S;
  const ecart = beta + e.recEcart;
  e.vLat = pasLuge.vMS * Math.abs(Math.sin(ecart));
  e.ryaw += nez * angleProche(e.tyaw - ecart - e.ryaw);
}

/** Turns path and nose for one step on the snow. */
export function glisseV2Pas(): void {
  const e = lugeEcrite;
  const r = reglages;
  const v = pasLuge.vMS;
  e.carveLean = carveLeanV2(e.carveLean, pasLuge.steer);
  const carre = Math.abs(e.carveLean) / G2_LEAN_MAX;
  const cote = Math.sign(e.carveLean);

  const prise = r.G2_GRIP * e.iceGrip;
  const demande = G_JEU * Math.tan(Math.abs(e.carveLean));
  const accorde = Math.min(demande, prise);
  pasLuge.charge = demande / Math.max(1e-6, prise);
  const glissade = clampv((demande - accorde) / Math.max(1, prise), 0, 1);
  e.g2Slip += (glissade - e.g2Slip) * 0.22;

  const pivot = lerpv(1, r.G2_DRIFT_OMEGA, e.g2Slip);
  const omega = omegaCarre(accorde, v, pivot);
  const reponse = r.G2_YAW_RATE * (1.25 - 0.25 * Math.min(1, v / STEER_GRIP_V));
  const beta = cote * (CARVE_SLIP_ANGLE * carre + r.G2_DRIFT_BETA * e.g2Slip);
  tourneCarre(-cote * omega, reponse, beta, 0.26);
  e.rtSkid = clampv(Math.max(e.g2Slip, e.recU), 0, 1);
  e.rtBite = Math.min(1, carre);

  enchaine(e.carveLean);
  gagne();
  reprise(v);
  pasLuge.aLat = TURN_CARVE_ALAT + (demande - accorde) * r.G2_DRIFT_SCRUB;
  pasLuge.faits.vCarre = e.s * VITESSE_MS;
}

/** Counts linked turns: each time the other edge engages. */
function enchaine(lean: number): void {
  const e = lugeEcrite;
  const r = reglages;
  const seuil = G2_LEAN_MAX * r.G2_FLOW_MIN_LEAN;
  const cote = lean > seuil ? 1 : lean < -seuil ? -1 : 0;
  if (cote !== 0) {
    if (e.g2Side !== 0 && e.g2Side !== cote) {
      e.g2Flow = Math.min(r.G2_FLOW_MAX, e.g2Flow + 1);
      e.g2FlowT = r.G2_FLOW_DECAY;
    }
    e.g2Side = cote;
  }
  if (e.g2FlowT <= 0) return;
  e.g2FlowT -= PAS_S;
  if (e.g2FlowT > 0) return;
  e.g2Flow = Math.max(0, e.g2Flow - 1);
  e.g2FlowT = e.g2Flow > 0 ? r.G2_FLOW_DECAY : 0;
}

/** A clean carve pays. */
function gagne(): void {
  const e = lugeEcrite;
  const r = reglages;
  const lien = 1 + (r.G2_FLOW_K * e.g2Flow) / r.G2_FLOW_MAX;
  e.g2Gain = r.G2_CARVE_GAIN * Math.sin(e.carveLean) ** 2 * (1 - e.g2Slip) * lien * e.iceGrip;
  e.s = gainPlafonne(e.s, e.s + e.g2Gain, MAX_SPEED * r.G2_CAP, true);
}

/** One kick for each real slip, when the edge has gripped again. */
function reprise(v: number): void {
  const e = lugeEcrite;
  const r = reglages;
  if (e.g2Slip > 0.35) e.g2Lache = true;
  if (!e.g2Lache || e.g2Slip >= 0.12) return;
  e.g2Lache = false;
  if (v <= 6) return;
  const plafond = MAX_SPEED * r.G2_CAP;
  e.s = gainPlafonne(e.s, e.s + r.G2_EXIT_KICK, plafond, caps.ENABLE_RELANCE_SANS_COUPE);
}

/** On ice the stick turns the nose too far, and both headings wander. */
export function derivePas(): void {
  const e = lugeEcrite;
  const f = pasLuge.glace;
  if (e.airborne || !e.moving || f <= 0.08) return;
  const w = Math.sin(1.7 * e.tRun + 40 * e.rx);
  e.ryaw += (2.2 * pasLuge.steer + 1.4 * w) * f * 0.045;
  e.tyaw += 1.4 * w * f * 0.03;
}

/** Slope under the runners: the face of a rock that carries them, or the snow. */
export function pentePas(): void {
  const e = etatLuge;
  const face = penteSurSurfaces(surfacesRoche(), wX(e.rx), wZ(e.rz), -Infinity, e.ry);
  if (face && face.y > hJeuU(e.rx, e.rz)) {
    pasLuge.pente.gx = face.gx;
    pasLuge.pente.gz = face.gz;
    pasLuge.pente.steep = face.steep;
  } else gradAt(e.rx, e.rz, pasLuge.pente);
}

/** Gravity bends the path of a player who doesn't steer toward the fall line. */
export function lignePentePas(): void {
  const e = lugeEcrite;
  const r = reglages;
  const { gx, gz, steep } = pasLuge.pente;
  if (r.FALL_ALIGN <= 0 || steep <= 0.0001 || e.airborne) return;
  if (Math.abs(pasLuge.steer) > 0.12) e.lineHold = r.FALL_ALIGN_HOLD;
  else e.lineHold = Math.max(0, e.lineHold - PAS_S);
  if (e.lineHold > 0) return;
  const ecart = angleProche(Math.atan2(-gx, -gz) - e.tyaw);
  const force = ecart * r.FALL_ALIGN * Math.min(1, 4 * steep);
  const pas = clampv(force, -r.FALL_ALIGN_MAX, r.FALL_ALIGN_MAX);
  e.tyaw += pas;
  // Without edges the path follows the nose.
  if (!r.ENABLE_CARVE_MODEL) e.ryaw += pas;
}
