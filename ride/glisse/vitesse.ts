// Speed of the sled and its way over the map. The slope pulls, snow and air hold back; on the flat
// the sled keeps a slow glide, so that nobody has to walk.

import { clampv, lerpv, smooth } from '../../commun/calcul';
import { worldMeters } from '../../commun/coordonnees';
import { BASE_SPEED, etatLuge, lugeEcrite, MAX_SPEED, MOVE_SCALE } from '../../etat/etat-luge';
import { brumeFrein, etatBrume } from '../../render/ciel/bancs-brume';
import { dameeAt } from '../../terrain/pistes/pistes-grille';
import { hGlisseU } from '../appuis/sol-jouable';
import { coutVirage, decelerationFrein, tenueLaterale } from './freinage';
import { deriveGlisse, type Forces, forcesGlisse, profilGlisse } from './glisse-prevision';
import { pasLuge } from './pas-luge';
import { reglages as caps, plafondGlisse } from './vitesse-plafond';

/** Speed gained in a step on a slope of 1. */
export const SLOPE_ACCEL = 0.0115;
export const UPHILL_BRAKE = 0.0115;
/** Friction of powder, and what is left of it on groomed snow. */
export const FRIC_MU = 0.06;
export const FRIC_DAMEE_K = 0.7;
export const COAST_DRAG_C = 0.0004;
/** Metres that a sled at rest slides down a slope of 1 in a step. */
export const GRAV_DRIFT = 0.6;

const PLAFOND = 1.4;
const BORD = 0.001;

export const reglages = {
  ENABLE_DAMEE_RAPIDE: true,
};

const forces: Forces = { snowFric: 0, coast: 0, slopeAcc: 0 };

/** Reads the shape of the snow along the motion, for the pump and the speed. */
export function profilPas(): void {
  const e = etatLuge;
  const p = pasLuge;
  p.sr = clampv((e.s - BASE_SPEED) / (MAX_SPEED - BASE_SPEED), 0, PLAFOND);
  const cap = e.airborne ? e.ryaw : e.tyaw;
  p.fx = Math.sin(cap);
  p.fz = Math.cos(cap);
  const { behind, here, ahead, dm } = profilGlisse(
    hGlisseU,
    e.rx,
    e.rz,
    p.fx,
    p.fz,
    worldMeters,
    p.profil,
  );
  p.courbure = (behind + ahead - 2 * here) / (dm * dm);
}

/** Slowest glide on a slope, once the player has leaned. A climb or a full brake can stop it. */
function plancherGlisse(downhill: number, freinTouche: number, dig: number): number {
  const part = Math.min(freinTouche > 0 ? 0.3 : 0.85, 0.85 * (1 - dig));
  return BASE_SPEED * part * smooth(-0.06, -0.005, downhill);
}

/** New speed of the sled. */
export function vitessePas(): void {
  const e = lugeEcrite;
  const p = pasLuge;
  const { downhill } = p.profil;
  const pesee = Math.sqrt(Math.max(0, 1 - downhill * downhill));
  const damee = !e.airborne && reglages.ENABLE_DAMEE_RAPIDE ? dameeAt(e.rx, e.rz) : 0;
  const mu = FRIC_MU * lerpv(1, FRIC_DAMEE_K, damee);
  forcesGlisse(p.sr, downhill, e.airborne, mu, SLOPE_ACCEL, UPHILL_BRAKE, COAST_DRAG_C, 1, forces);
  let acc = -forces.coast;
  if (!e.airborne) {
    acc += forces.slopeAcc + p.pompe - forces.snowFric - e.lastScrub;
    acc -= decelerationFrein(pesee, SLOPE_ACCEL);
  }
  const max = plafondGlisse(PLAFOND * MAX_SPEED, e.s, caps.ENABLE_BOOST_EXCEDENT);
  const min = e.moving ? plancherGlisse(downhill, p.freinTouche, e.bdDig) : 0;
  e.s = clampv(e.s + acc, min, max);
  if (!e.airborne && etatBrume.fogInside > 0.15) {
    e.s *= 1 - 0.004 * Math.min(1, etatBrume.fogInside);
  }
  if (e.s > 0.25 * BASE_SPEED) e.s *= 1 - brumeFrein();
}

export function coutViragePas(): void {
  lugeEcrite.lastScrub = etatLuge.airborne ? 0 : coutVirage(pasLuge.aLat);
}

/** Moves the sled over the map: along its motion, and a little down the slope. */
export function avancePas(): void {
  const e = lugeEcrite;
  const p = pasLuge;
  const pas = e.s * MOVE_SCALE;
  e.rx += (e.airborne ? e.airVx : p.fx) * pas;
  e.rz += (e.airborne ? e.airVz : p.fz) * pas;
  const { gx, gz, steep } = p.pente;
  if (!e.airborne && steep > 0.0001) {
    const derive = (deriveGlisse(steep, e.s, GRAV_DRIFT) * tenueLaterale()) / worldMeters / steep;
    e.rx -= gx * derive;
    e.rz -= gz * derive;
  }
  e.rx = clampv(e.rx, BORD, 1 - BORD);
  e.rz = clampv(e.rz, BORD, 1 - BORD);
}
