// Skid after a crooked landing. The sled goes on along its flight while its runners point
// elsewhere; the edges take up the sideways speed, and the path swings into the runners. Steering
// toward the path ends it sooner and saves the rest of its price.
import { arrondi, clampv } from '../../commun/calcul';
import { drapeaux } from '../../commun/drapeaux';
import { lugeEcrite, PAS_S, VITESSE_MS } from '../../etat/etat-luge';
import { pasLuge } from './pas-luge';

export const RECEP = {
  /** Friction of an edge that ploughs sideways, in g. */
  MU_LAT: 4.5,
  G: 9.81,
  /** Share of the steering that is lost at the start of a skid. */
  K_STICK: 0.55,
  /** How fast the stick turns the runners into the path, in rad/s. */
  RATTRAPAGE_RAD_S: 1.8,
  /** A shorter skid isn't worth starting. */
  T_MIN: PAS_S,
} as const;

/** Seconds until the edges have taken up `vLat` (m/s). */
export function receptionDuree(vLat: number, mu: number = RECEP.MU_LAT, g = RECEP.G): number {
  return Math.max(0, vLat) / Math.max(1e-6, mu * g);
}

/** Sideways speed after `dt` seconds: an edge takes the same amount in every second. */
export function receptionPas(
  vLat: number,
  dt: number,
  mu: number = RECEP.MU_LAT,
  g = RECEP.G,
): number {
  return Math.max(0, vLat - mu * g * Math.max(0, dt));
}

/** Angle between path and runners at speed `v`. */
export function receptionEcart(vLat: number, v: number): number {
  return v > 1e-6 ? Math.asin(clampv(vLat / v, -1, 1)) : 0;
}

/** Turn of the runners toward the path; only a stick held against the skid helps. */
export function receptionCorrection(
  vLat: number,
  v: number,
  signe: number,
  steer: number,
  dt: number,
): number {
  const sens = Math.sign(signe);
  const tour = RECEP.RATTRAPAGE_RAD_S * clampv(-steer * sens, 0, 1) * Math.max(0, dt);
  return sens * Math.min(Math.abs(receptionEcart(vLat, v)), tour);
}

/** Share of the steering that is left while `u` (0 to 1) of the skid is to come. */
export function receptionAutorite(u: number, k: number = RECEP.K_STICK): number {
  return 1 - k * clampv(u, 0, 1);
}

/** Factor of the speed in each step, so that the whole skid costs `perte`. */
export function receptionEtale(perte: number, dt: number, duree: number): number {
  const garde = 1 - clampv(perte, 0, 0.999);
  return duree > dt ? garde ** (dt / duree) : garde;
}

/** A skid, for authors; `duree_vue_s` is how long it really lasted, null when it was cut short. */
export interface NoteReception {
  ecart_deg: number;
  v_lat: number;
  kmh: number;
  duree_calc_s: number;
  duree_vue_s: number | null;
  t: number;
}

const JOURNAL_GARDE = 30;
export const recJournal: NoteReception[] = [];

/**
 * The runners touch the snow `ecart` radians off the path and `perte` of the speed will go: in a
 * skid, or at once when there is none.
 */
export function receptionDebut(ecart: number, perte: number): void {
  const e = lugeEcrite;
  const v = e.s * VITESSE_MS;
  const vLat = v * Math.abs(Math.sin(ecart));
  const duree = receptionDuree(vLat);
  if (!drapeaux.ENABLE_RECEP_GLISSE || duree <= RECEP.T_MIN || e.chute) {
    e.s *= 1 - perte;
    e.tyaw = e.ryaw;
    e.recV = e.recU = e.recEcart = 0;
    return;
  }
  e.recV = e.recV0 = vLat;
  e.recSigne = ecart >= 0 ? 1 : -1;
  e.recEcart = ecart;
  e.recU = 1;
  e.recPerte = perte;
  e.recDuree = duree;
  e.recT = 0;
  e.tyaw = e.ryaw + ecart;
  if (recJournal.length >= JOURNAL_GARDE) recJournal.shift();
  recJournal.push({
    ecart_deg: arrondi((Math.abs(ecart) * 180) / Math.PI, 1),
    v_lat: arrondi(vLat, 2),
    kmh: Math.round(v * 3.6),
    duree_calc_s: arrondi(duree, 3),
    duree_vue_s: null,
    t: Math.round(performance.now()),
  });
}

/** One step of the skid; comes before all steering, which it softens. */
export function receptionGlissePas(): void {
  const e = lugeEcrite;
  if (e.recV <= 0) return;
  if (e.airborne) {
    e.recV = e.recU = e.recEcart = 0;
    return;
  }
  const v = Math.max(1, pasLuge.vMS);
  const { steer } = pasLuge;
  const avant = e.recEcart;
  e.recV = receptionPas(e.recV, PAS_S);
  const frotte = e.recSigne * receptionEcart(e.recV, v);
  const corrige = drapeaux.ENABLE_RECEP_RATTRAPAGE
    ? receptionCorrection(e.recV, v, e.recSigne, steer, PAS_S)
    : 0;
  e.recEcart = frotte - corrige;
  if (corrige !== 0) {
    e.recV = Math.sin(Math.abs(e.recEcart)) * v;
    e.ryaw += corrige;
  }
  e.recT += PAS_S;
  e.recU = e.recV0 > 1e-6 ? e.recV / e.recV0 : 0;
  // Only friction bends the path; the player turns the runners.
  e.tyaw += frotte - avant;
  e.s *= receptionEtale(e.recPerte, PAS_S, e.recDuree);
  pasLuge.steer = steer * receptionAutorite(e.recU);
  if (e.recV <= 0) accroche();
}

function accroche(): void {
  const e = lugeEcrite;
  e.recU = 0;
  e.recEcart = 0;
  e.tyaw = e.ryaw;
  const note = recJournal.at(-1);
  if (note && note.duree_vue_s === null) note.duree_vue_s = arrondi(e.recT, 3);
}
