// Did the rotation count? Was the landing clean?
import { arrondi } from '../../commun/calcul';
import { worldMeters } from '../../commun/coordonnees';
import { duPas } from '../../commun/essai';
import { etatLuge } from '../../etat/etat-luge';
import { angleProche } from '../../terrain/formes/versants';
import { hGlisseU } from '../appuis/sol-jouable';
import { reglages as chaine, comboDemiTours, trickAjoute } from '../figures/chaine-tricks';
import {
  AIR_MIN_S,
  PLAQ_TOL_DEG,
  PLAQ_TOL_LEAN_DEG,
  PLAQ_TOL_PENTE_DEG,
  PLAQ_TOL_TOURS,
  plaqCompte,
  type Reception,
} from '../figures/tricks';

export const reglages = {
  ENABLE_CROIX_ROTATION: true,
  /** Seconds for which the red cross stays. */
  CROIX_ROTATION_S: 0.9,
};

export interface VerdictRotation {
  /** Nearest number of half-turns. */
  demi: number;
  credite: boolean;
  /** Large enough to be meant. */
  tentee: boolean;
  /** Meant, but not credited. */
  ratee: boolean;
}

/** `spin` and `seuil` in radians, `tol` in half-turns. */
export function verdictRotation(spin: number, tol: number, seuil: number): VerdictRotation {
  const h = spin / Math.PI;
  const n = Math.round(h);
  const credite = Math.abs(n) >= 1 && Math.abs(h - n) < tol;
  const tentee = Math.abs(spin) > seuil;
  return { demi: Math.abs(n), credite, tentee, ratee: tentee && !credite };
}

/** Half of the stretch over which the fall line is measured, in metres. */
const BRAS_M = 6;

/** Angle from the fall line under the sled to the heading `cap`; 0 on the flat, which has none. */
export function ecartPente(cap: number): number {
  const { rx, rz } = etatLuge;
  const d = BRAS_M / worldMeters;
  const gx = hGlisseU(rx - d, rz) - hGlisseU(rx + d, rz);
  const gz = hGlisseU(rx, rz - d) - hGlisseU(rx, rz + d);
  return Math.hypot(gx, gz) > 1e-6 ? angleProche(cap - Math.atan2(gx, gz)) : 0;
}

/** What is left of an angle once half-turns are taken out: backwards is as straight as forward. */
export function sansDemiTours(angle: number): number {
  return angle - Math.PI * Math.round(angle / Math.PI);
}

export const etatCroix = duPas({
  /** Seconds until the red cross goes. */
  croixT: 0,
  /** A rotation has failed since the last image. */
  ratee: false,
});

/** The next image shows the red cross of a failed rotation. */
export function croixRotation(): void {
  if (!reglages.ENABLE_CROIX_ROTATION) return;
  etatCroix.ratee = true;
  etatCroix.croixT = reglages.CROIX_ROTATION_S;
}

/** A judged landing; angles in degrees. */
export interface NotePlaq {
  parfait: boolean;
  /** The landing alone, whatever the chain holds. */
  propre: boolean;
  axe_deg: number;
  tours_s: number;
  lean_deg: number;
  demi_tours: number;
  vol_s: number;
  vs_pente_deg: number;
  vs_vol_deg: number;
  /** First test that failed. */
  refus: string | null;
}

export const PLAQ_GARDE = 60;
/** The last judged landings, for authors. */
export const plaqLog: NotePlaq[] = [];

export function plaqNote(o: NotePlaq): void {
  plaqLog.push(o);
  if (plaqLog.length > PLAQ_GARDE) plaqLog.shift();
}

function refus(r: Required<Reception>): string {
  if (r.ecart > PLAQ_TOL_DEG) return 'axe';
  if (Math.abs(r.tours) > PLAQ_TOL_TOURS) return 'tourne encore';
  if (Math.abs(r.lean) > PLAQ_TOL_LEAN_DEG) return 'sur la carre';
  if (PLAQ_TOL_PENTE_DEG > 0 && r.pente > PLAQ_TOL_PENTE_DEG) return 'en travers de la pente';
  return 'pas de demi-tour';
}

const enDegres = (rad: number): number => (rad * 180) / Math.PI;

/** Judges a landing `ecartRad` off the path after `volS` seconds in the air. */
export function trickPlaq(ecartRad: number, volS: number): void {
  const e = etatLuge;
  if (!chaine.ENABLE_TRICK_SCORE || !e.started || e.volGache || !(volS >= AIR_MIN_S)) return;
  const r = {
    ecart: enDegres(Math.abs(sansDemiTours(ecartRad || 0))),
    tours: e.spinVFin,
    lean: enDegres(e.carveLean),
    pente: enDegres(Math.abs(e.epLand)),
  };
  const demiTours = comboDemiTours();
  const parfait = plaqCompte(r, demiTours);
  plaqNote({
    parfait,
    propre: plaqCompte(r, 1),
    axe_deg: arrondi(r.ecart, 1),
    tours_s: arrondi(r.tours, 2),
    lean_deg: arrondi(r.lean, 1),
    demi_tours: demiTours,
    vol_s: arrondi(volS, 2),
    vs_pente_deg: arrondi(r.pente, 1),
    vs_vol_deg: arrondi(enDegres(Math.abs(e.evLand)), 1),
    refus: parfait ? null : refus(r),
  });
  if (parfait) trickAjoute({ type: 'plaq', ecart: r.ecart });
}
