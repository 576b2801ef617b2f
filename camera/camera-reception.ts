// Looks down toward the landing: in a big jump the camera finds where the flight meets the snow and
// lowers its aim just enough to show that place.
import { rapproche } from '../commun/cadence';
import { enCarte, wX, wZ } from '../commun/coordonnees';
import { etatJeu } from '../etat/etat-jeu';
import { etatLuge, PAS_S, VITESSE_MS } from '../etat/etat-luge';
import { etatVue } from '../etat/etat-vue';
import { solKickU } from '../ride/appuis/sol-jouable';
import { VGRAV } from '../ride/vol/vol';
import type { Hauteur, Point } from './camera-degagement';

export const CAM_RECEPTION = {
  /** Seconds of flight that are looked at, and the step between two looks. */
  T_MAX_S: 1.6,
  PAS_S: 1 / 30,
  /** The landing stays this far above the lower edge, as a share of the picture's height. */
  MARGE_BAS: 0.2,
  /** The rider stays this far below the upper edge; he comes first. */
  MARGE_HAUT: 0.14,
  TAU_S: 0.22,
};

export const reglages = { ENABLE_CAM_VISE_RECEPTION: true };

/** A flight: place in metres, speed in m/s, `g` in m/s² downward, and the ground under it. */
export interface Vol extends Point {
  vx: number;
  vy: number;
  vz: number;
  g: number;
  sol: Hauteur;
}

export interface Reception extends Point {
  /** Seconds until then. */
  t: number;
  /** False when the flight lasts longer than the camera looks ahead. */
  touche: boolean;
}

function solKick(x: number, z: number): number {
  const u = enCarte(x);
  const v = enCarte(z);
  return solKickU(u, v);
}

const vol: Vol = { x: 0, y: 0, z: 0, vx: 0, vy: 0, vz: 0, g: 0, sol: solKick };

/** For the authors' probes: the last prediction; angles in radians. */
export const etatReception = {
  camRec: 0,
  reception: { x: 0, y: 0, z: 0, t: 0, touche: false } as Reception,
  versReception: 0,
  visee: 0,
  cible: 0,
};

export function receptionRaz(): void {
  etatReception.camRec = 0;
}

function pose(p: Reception, x: number, y: number, z: number, t: number, touche: boolean) {
  p.x = x;
  p.y = y;
  p.z = z;
  p.t = t;
  p.touche = touche;
  return p;
}

/** Where the flight meets the ground; written into `sortie`. */
export function pointDeReception(
  { x, y, z, vx, vy, vz, g, sol }: Vol,
  sortie: Reception = { x, y, z, t: 0, touche: true },
): Reception {
  const { T_MAX_S, PAS_S: pas } = CAM_RECEPTION;
  let reste = y - sol(x, z);
  if (reste <= 0) return pose(sortie, x, y - reste, z, 0, true);
  const n = Math.floor(T_MAX_S / pas + 1e-9);
  for (let i = 1; i <= n; i++) {
    const t = i * pas;
    const ecart = y + vy * t - (g * t * t) / 2 - sol(x + vx * t, z + vz * t);
    if (ecart <= 0) {
      const tt = t - pas + (pas * reste) / Math.max(1e-9, reste - ecart);
      const px = x + vx * tt;
      const pz = z + vz * tt;
      return pose(sortie, px, sol(px, pz), pz, tt, true);
    }
    reste = ecart;
  }
  const px = x + vx * T_MAX_S;
  const pz = z + vz * T_MAX_S;
  return pose(sortie, px, sol(px, pz), pz, T_MAX_S, false);
}

/** How far the aim must sink to show the landing, without losing the rider at the upper edge. */
export function baisseVisee(
  visee: number,
  fovV: number,
  versReception: number,
  versLugeur: number,
): number {
  const manque = visee - (0.5 - CAM_RECEPTION.MARGE_BAS) * fovV - versReception;
  const permis = visee + (0.5 - CAM_RECEPTION.MARGE_HAUT) * fovV - versLugeur;
  return Math.max(0, Math.min(manque, permis));
}

export function suitBaisse(avant: number, cible: number, dt: number): number {
  if (!(dt > 0)) return avant;
  return rapproche(avant, cible, dt, CAM_RECEPTION.TAU_S);
}

/** Look-down in radians to take from the aim; arguments are those of `camAntMaj`. */
export function camRecMaj(visee: number, fovV: number, versLugeur: number, dt: number): number {
  const r = etatReception;
  const { airborne, started, slide, s, airVx, airVz, vy, rx, ry, rz } = etatLuge;
  let cible = 0;
  if (reglages.ENABLE_CAM_VISE_RECEPTION && airborne && started && !slide && !etatJeu.wideView) {
    vol.x = wX(rx);
    vol.y = ry;
    vol.z = wZ(rz);
    vol.vx = airVx * s * VITESSE_MS;
    vol.vz = airVz * s * VITESSE_MS;
    vol.vy = vy / PAS_S;
    vol.g = VGRAV / PAS_S ** 2;
    const p = pointDeReception(vol, r.reception);
    const { position } = etatVue.camera;
    const loin = Math.hypot(p.x - position.x, p.z - position.z) || 0.001;
    r.versReception = Math.atan2(p.y - position.y, loin);
    r.visee = visee;
    cible = r.cible = baisseVisee(visee, fovV, r.versReception, versLugeur);
  }
  r.camRec = suitBaisse(r.camRec, cible, dt);
  return r.camRec;
}
