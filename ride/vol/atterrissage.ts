// Touchdown. A landing along the slope gives speed back; a hard or crooked one takes some.

import { playLandThud, playPoof, reglages as sons } from '../../audio/sons-luge';
import { clampv, smooth } from '../../commun/calcul';
import { worldMeters } from '../../commun/coordonnees';
import { receptionNeige } from '../../effects/gerbe/neige-atterrissage';
import { etatLuge, lugeEcrite, MAX_SPEED, VITESSE_MS } from '../../etat/etat-luge';
import { angleProche } from '../../terrain/formes/versants';
import { ssm } from '../../terrain/hauteurs/noise';
import { hGlisseU } from '../appuis/sol-jouable';
import { trickAir, trickGap } from '../figures/chaine-tricks';
import { pasLuge } from '../glisse/pas-luge';
import { receptionDebut } from '../glisse/reception';
import { reglages as caps, gainPlafonne } from '../glisse/vitesse-plafond';
import { ecartPente, sansDemiTours, trickPlaq } from './rotation-verdict';
import { rotationJugee } from './rotations';
import { metresPas } from './vol';

export const reglages = {
  /** Share of the shock that powder swallows. */
  POWDER_ABSORB: 0.35,
  /** A small hop makes a small landing. */
  ENABLE_VOL_DOUX: true,
  /** Height in metres of a real flight. */
  REAL_AIR_MIN: 0.12,
  /** Gap between sled and slope, in radians, at which a landing is as bad as can be. */
  LAND_ALIGN_TOL: 0.4,
  LAND_ALIGN_SCRUB: 0.12,
  LAND_SIDE_TOL: 0.55,
  /** Speed lost by whoever lands with his body thrown fully forward or back: he can't soften it. */
  POIDS_PERTE: 0.14,
  /** Speed lost by landing across the flight. */
  SKID_YAW_LOSS: 0.5,
  LAND_WEIGHT_SQUASH: 0.35,
  /** How much landing across the slope counts as landing across. */
  CHUTE_PENTE_K: 0,
};

/** Slope in radians from which a landing counts as into the descent. */
export const LAND_DESCENT_MIN = 0.04;

/** Speed into the snow that counts as a shock of 1, in metres per step. */
const CHOC_PLEIN = 0.16;
/** Half of the stretch over which the landing place is measured, in metres. */
const BRAS_M = 5;

export function atterrit(gy: number): void {
  const e = lugeEcrite;
  const r = reglages;
  const fx = Math.sin(e.ryaw);
  const fz = Math.cos(e.ryaw);
  const pente = penteVers(fx, fz);
  const vNormal = Math.max(0, -e.vy - metresPas(e.s) * pente) / Math.sqrt(1 + pente * pente);
  const impact = Math.min(1.6, (vNormal * (1 - r.POWDER_ABSORB)) / CHOC_PLEIN);
  const impactVis = Math.min(1.6, vNormal / CHOC_PLEIN);
  const vChute = -e.vy;
  rotationJugee();
  e.ry = gy;
  e.vy = 0;
  e.airborne = false;
  e.wasClimbingV = false;
  e.climbPeak = e.climbPeakReal = 0;
  e.landComp = impact;

  if (!e.started) return;
  const reel = partReelle(e.airPeak, impact);
  const saut = reel > 0.02;
  receptionNeige(vNormal * 60, saut ? reel : 0, vChute * 60);
  if (!saut) return;
  playPoof((0.3 + 0.45 * impactVis) * reel);
  juge(Math.atan(pente), Math.atan(penteVers(fz, -fx)), impact, reel);
  const travers = angleProche(Math.atan2(e.airVx, e.airVz) - e.ryaw);
  mesureTravers(travers);
  paie();
  receptionDebut(travers, r.SKID_YAW_LOSS * Math.min(1, 1 - Math.cos(travers)));
  // The runners guide again.
  e.carveLean *= 0.5;
  e.s *= 1 - r.POIDS_PERTE * smooth(0.55, 1, Math.abs(e.pWeight));
  e.squash = Math.min(0.55, 0.18 + impact * 0.4);
  if (!sons.ENABLE_LAND_WEIGHT) return;
  e.squash = Math.min(0.9, e.squash + r.LAND_WEIGHT_SQUASH * Math.min(1, impactVis));
  playLandThud(impactVis);
}

/** Slope of the snow around the sled in the direction fx, fz, positive downhill. */
function penteVers(fx: number, fz: number): number {
  const { rx, rz } = etatLuge;
  const d = BRAS_M / worldMeters;
  const derriere = hGlisseU(rx - fx * d, rz - fz * d);
  return (derriere - hGlisseU(rx + fx * d, rz + fz * d)) / (2 * BRAS_M);
}

/** How much of a flight it was: a sled that skims the snow neither gains nor loses by landing. */
function partReelle(hauteur: number, impact: number): number {
  const { ENABLE_VOL_DOUX, REAL_AIR_MIN } = reglages;
  if (impact > 0.35) return 1;
  if (!ENABLE_VOL_DOUX) return hauteur > REAL_AIR_MIN ? 1 : 0;
  return ssm((hauteur - REAL_AIR_MIN / 2) / REAL_AIR_MIN);
}

/** Speed given back or taken, by how the sled meets the slope. */
function juge(pente: number, devers: number, impact: number, reel: number): void {
  const e = lugeEcrite;
  const r = reglages;
  const aligne = clampv(1 - Math.abs(e.simPitch - pente) / r.LAND_ALIGN_TOL, 0, 1);
  const descend = smooth(LAND_DESCENT_MIN, LAND_DESCENT_MIN + 0.1, pente);
  const plat = clampv(1 - Math.abs(devers) / r.LAND_SIDE_TOL, 0, 1);
  const q = aligne * descend * plat;
  e.landAlign = aligne;
  const relance = e.s + 0.045 * q * reel;
  e.s = gainPlafonne(e.s, relance, MAX_SPEED * 1.08, caps.ENABLE_RELANCE_SANS_COUPE);
  const perte = Math.min(0.2, impact * 0.09 + (1 - aligne) * r.LAND_ALIGN_SCRUB);
  e.s *= 1 - reel * (1 - q) * perte;
}

/**
 * How far across the sled lands; `travers` is the flight's direction against the runners. The drawn
 * rider counts too, but half-turns don't: landing backwards is as good as forward.
 */
function mesureTravers(travers: number): void {
  const e = lugeEcrite;
  const v = e.s * VITESSE_MS;
  pasLuge.faits.vPose = v;
  e.evLand = sansDemiTours(e.spinFin - travers);
  e.epLand = sansDemiTours(ecartPente(e.ryaw + e.spinFin));
  e.dyawLand = travers;
  e.vLatLand = v * Math.abs(Math.sin(travers));
  const enPente = Math.sin(e.epLand) ** 4 * reglages.CHUTE_PENTE_K;
  const vu = v * Math.max(Math.abs(Math.sin(e.evLand)), enPente);
  if (vu <= e.vLatLand) return;
  e.vLatLand = vu;
  e.dyawLand = e.evLand;
}

/**
 * Credits the flight. Its rotation is in the chain by now, which its time and a clean landing ask
 * for.
 */
function paie(): void {
  const e = lugeEcrite;
  if (!e.chute) {
    const vol = e.airT;
    trickGap();
    trickAir();
    trickPlaq(e.dyawLand, vol);
  }
  e.volGache = false;
}
