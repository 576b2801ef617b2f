// Looks toward the relief ahead: the faster the sled, the farther ahead the camera reads the snow
// and the more it tilts toward it, so that a drop or a rise shows in time.
import { rapproche } from '../commun/cadence';
import { clampv, lerpv, smooth } from '../commun/calcul';
import { enCarte } from '../commun/coordonnees';
import { etatJeu } from '../etat/etat-jeu';
import { etatLuge, VITESSE_MS } from '../etat/etat-luge';
import { etatVue } from '../etat/etat-vue';
import { solKickU } from '../ride/appuis/sol-jouable';

export const CAM_ANTICIPATION = Object.freeze({
  VITESSE_DEBUT_KMH: 45,
  VITESSE_PLEINE_KMH: 115,
  DISTANCE_MIN_M: 4,
  DISTANCE_MAX_M: 18,
  /** Share of the angle toward the relief that the camera takes. */
  GAIN: 0.22,
  BAS_MAX_DEG: 3.2,
  HAUT_MAX_DEG: 1.4,
  /** The rider stays this far from the edges, as a share of the picture's height. */
  MARGE_HAUT: 0.14,
  MARGE_BAS: 0.14,
  TAU_ENTREE_S: 0.28,
  TAU_SORTIE_S: 0.2,
});

export const reglages = { ENABLE_CAM_ANTICIPATION: true };

/** For the authors' probes; angles in radians. */
export const etatAnticipation = {
  camAnt: 0,
  camAntPoids: 0,
  /** Metres ahead of the sled at which the snow is read, and the pitch toward it. */
  camAntM: 0,
  camAntVers: 0,
};

const RAD = Math.PI / 180;
/** The camera looks at what lies on the snow, not into it. */
const DESSUS_M = 0.35;

export function anticipationRaz(): void {
  etatAnticipation.camAnt = 0;
}

export function poidsAnticipation(kmh: number): number {
  return smooth(CAM_ANTICIPATION.VITESSE_DEBUT_KMH, CAM_ANTICIPATION.VITESSE_PLEINE_KMH, kmh);
}

export function distanceAnticipation(kmh: number): number {
  const { DISTANCE_MIN_M, DISTANCE_MAX_M } = CAM_ANTICIPATION;
  const k = poidsAnticipation(kmh);
  return k * lerpv(DISTANCE_MIN_M, DISTANCE_MAX_M, k);
}

/** Tilt to add to the aim `visee`; all angles are pitches seen from the camera. */
export function correctionAnticipation(
  visee: number,
  versRelief: number,
  versLugeur: number,
  fovV: number,
  poids: number,
): number {
  const c = CAM_ANTICIPATION;
  if (!(poids > 0 && fovV > 0)) return 0;
  const voulu = (versRelief - visee) * c.GAIN * Math.min(1, poids);
  const borne = visee + clampv(voulu, -c.BAS_MAX_DEG * RAD, c.HAUT_MAX_DEG * RAD);
  const bas = versLugeur - (0.5 - c.MARGE_HAUT) * fovV;
  const haut = versLugeur + (0.5 - c.MARGE_BAS) * fovV;
  return clampv(borne, bas, haut) - visee;
}

/** The tilt comes slower than it goes. */
export function suitAnticipation(avant: number, cible: number, dt: number): number {
  if (!(dt > 0)) return avant;
  const grandit = Math.abs(cible) > Math.abs(avant) && avant * cible >= 0;
  const tau = grandit ? CAM_ANTICIPATION.TAU_ENTREE_S : CAM_ANTICIPATION.TAU_SORTIE_S;
  return rapproche(avant, cible, dt, tau);
}

/**
 * Tilt in radians to add to the aim `visee`. `fovV` is the vertical field in radians, `versLugeur`
 * the pitch to the rider's bust; the displayed sled is at x, z in metres, the camera looks along
 * `cap`, and `dt` is its step in seconds.
 */
export function camAntMaj(
  visee: number,
  fovV: number,
  versLugeur: number,
  x: number,
  z: number,
  cap: number,
  dt: number,
): number {
  const a = etatAnticipation;
  const kmh = etatLuge.s * VITESSE_MS * 3.6;
  a.camAntPoids = poidsAnticipation(kmh);
  a.camAntM = distanceAnticipation(kmh);
  const auSol = etatLuge.started && !etatLuge.airborne && !etatLuge.slide;
  let cible = 0;
  if (reglages.ENABLE_CAM_ANTICIPATION && auSol && !etatJeu.wideView && a.camAntM > 0) {
    const { position } = etatVue.camera;
    const px = x + Math.sin(cap) * a.camAntM;
    const pz = z + Math.cos(cap) * a.camAntM;
    const u = enCarte(px);
    const v = enCarte(pz);
    const haut = solKickU(u, v) + DESSUS_M - position.y;
    a.camAntVers = Math.atan2(haut, Math.hypot(px - position.x, pz - position.z) || 0.001);
    cible = correctionAnticipation(visee, a.camAntVers, versLugeur, fovV, a.camAntPoids);
  }
  a.camAnt = suitAnticipation(a.camAnt, cible, dt);
  return a.camAnt;
}
