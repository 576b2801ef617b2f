// Plays a fall on the sled and its drawn rider. Nothing in play starts one: a crooked landing
// skids. Authors do, from the console, and the game doesn't load this file without them.

import { playPoof } from '../../audio/sons-luge';
import { arrondi } from '../../commun/calcul';
import { duPas } from '../../commun/essai';
import { muet } from '../../commun/muet';
import { LUGE_SEAT_HALFW, lugeEcrite } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { angleProche } from '../../terrain/formes/versants';
import { etatLugeur } from '../lugeur/lugeur';
import { tourne } from '../lugeur/lugeur-pose';
import { switchRecoit } from '../vol/rotations';
import { G_WORLD } from '../vol/saut';
import * as CHUTE from './chute';

export interface EtatChute {
  /** Tumble now and at its start, in rad/s, and its side. */
  om: number;
  om0: number;
  sens: 1 | -1;
  t: number;
  /** 0 to 1. */
  viol: number;
  parts: CHUTE.PartsChute;
  /** Roll made, and to make in all. */
  rFait: number;
  cibleR: number;
}

/** A fall as it was started. */
export interface NoteChute {
  kmh: number;
  ecart_deg: number;
  vlat: number;
  exces: number;
  om0: number;
  tours_prevus: number;
  duree_prevue_s: number;
}

export const etatChutes = {
  chuteN: 0,
  chuteDerniere: null as NoteChute | null,
  /** What `chuteRendu` added to the rider's roll and pitch. */
  chuteApp: { rz: 0, rx: 0 },
  /** Steering against the tumble, -1 to 1. Nothing feeds it. */
  chuteSteer: 0,
};

const EXCES_PLEIN = 20;
const TOUR = 2 * Math.PI;
const derniere = duPas({ viol: 0 });

const enCours = (): EtatChute | null => lugeEcrite.chute as EtatChute | null;

/**
 * The runners meet the snow `ecart` radians off the path, `vLat` m/s sideways, at `v` m/s. False
 * when the edges hold, or when the body wouldn't come round: he never ends on his back.
 */
export function chuteDeclenche(vLat: number, ecart: number, v: number): boolean {
  const ex = CHUTE.exces(vLat);
  const om = CHUTE.omega0(ex);
  const parts = CHUTE.parts(ecart);
  const cibleR = CHUTE.cibleRoulis(om, G_WORLD, parts.roulis);
  if (cibleR === 0) return false;
  const viol = Math.min(1, ex / EXCES_PLEIN);
  const sens = ecart >= 0 ? 1 : -1;
  const chute: EtatChute = { om, om0: om, sens, t: 0, viol, parts, rFait: 0, cibleR };
  lugeEcrite.chute = chute;
  derniere.viol = viol;
  const alpha = CHUTE.alpha(G_WORLD);
  etatChutes.chuteN++;
  etatChutes.chuteDerniere = {
    kmh: Math.round(v * 3.6),
    ecart_deg: Math.round((ecart * 180) / Math.PI),
    vlat: arrondi(vLat, 1),
    exces: arrondi(ex, 1),
    om0: arrondi(om, 1),
    tours_prevus: arrondi((om * om) / (2 * alpha) / TOUR, 2),
    duree_prevue_s: arrondi(om / alpha, 2),
  };
  try {
    playPoof(0.35 + 0.5 * viol);
  } catch (e) {
    muet(e, 'chute:son');
  }
  lugeEcrite.camShake = Math.max(lugeEcrite.camShake, 0.35 + 0.65 * viol);
  return true;
}

/** One step of the fall, or of the rider who comes upright after it. */
export function chuteMaj(dt: number): void {
  const c = enCours();
  if (!c) {
    releve(dt);
    return;
  }
  const e = lugeEcrite;
  c.t += dt;
  c.om = CHUTE.pas(c.om, dt, G_WORLD, Math.max(0, -c.sens * etatChutes.chuteSteer));
  const da = c.om * dt * c.sens;
  const roule = da * CHUTE.calageRoulis(c.rFait, c.om, G_WORLD, c.parts.roulis, c.cibleR);
  c.rFait += Math.abs(roule);
  e.chuteRoulis += roule;
  e.chuteLacet += da * c.parts.lacet;
  e.chuteTangage += da * c.parts.tangage;
  e.chuteBoule = CHUTE.boule(c.t, c.viol);
  e.chuteLift = CHUTE.remontee(e.chuteRoulis, LUGE_SEAT_HALFW);
  e.s *= Math.max(0, 1 - CHUTE.FROT_CHUTE * (c.om / c.om0) * dt);
  if (c.om === 0) finit();
}

/** He gets up facing forward, by the shorter way. */
function finit(): void {
  const e = lugeEcrite;
  e.switchOn = 0;
  switchRecoit(e.chuteLacet);
  e.chuteLacet = 0;
  e.chuteRoulis = angleProche(e.chuteRoulis);
  e.chuteTangage = angleProche(e.chuteTangage);
  e.chute = null;
}

const eteint = (v: number, seuil: number): number => (Math.abs(v) < seuil ? 0 : v);

function releve(dt: number): void {
  const e = lugeEcrite;
  const k = Math.exp(-dt / CHUTE.TAU_RELEVE);
  e.chuteRoulis = eteint(e.chuteRoulis * k, 1e-4);
  e.chuteTangage = eteint(e.chuteTangage * k, 1e-4);
  const couche = Math.min(1, Math.abs(e.chuteRoulis) / CHUTE.RELEVE_PLAT);
  const ferme = CHUTE.boule(CHUTE.BOULE_T, derniere.viol || 1);
  e.chuteBoule = eteint(couche * ferme, 1e-3);
  e.chuteLift = CHUTE.remontee(e.chuteRoulis, LUGE_SEAT_HALFW);
}

const TRONC = ['Waist', 'Spine01', 'Spine02', 'Neck', 'Head'];
const COTES = [
  ['L_', 1],
  ['R_', -1],
] as const;

/** After the seated pose: curls the rider up. Answers how many bones it has bent. */
export function chutePose(): number {
  const k = lugeEcrite.chuteBoule;
  const bones = etatLugeur.riderBones;
  if (k <= 0.001 || !bones) return 0;
  let n = 0;
  const plie = (nom: string, angle: number): void => {
    const os = bones.get(nom);
    if (!os || Math.abs(angle) <= 0.001) return;
    tourne(os, 'x', angle);
    n++;
  };
  for (const nom of TRONC) plie(nom, CHUTE.repli(nom, k));
  const c = enCours();
  const swing = c ? CHUTE.ballant(c.om * c.sens) : 0;
  for (const [cote, signe] of COTES) {
    plie(`${cote}Thigh`, CHUTE.repli('Thigh', k) + 0.5 * signe * swing);
    plie(`${cote}Calf`, CHUTE.repli('Calf', k));
  }
  return n;
}

/** After `chutePose`: turns the drawn rider, who is placed anew in each image. */
export function chuteRendu(): void {
  const { position, rotation } = etatVue.rider;
  const { chuteLift, chuteLacet, chuteRoulis: rz, chuteTangage: rx } = lugeEcrite;
  position.y += chuteLift;
  rotation.y += chuteLacet;
  rotation.z += rz;
  rotation.x += rx;
  etatChutes.chuteApp = { rz, rx };
}

/** No fall, and nothing left of the last one. */
export function chuteRaz(): void {
  const e = lugeEcrite;
  e.chute = null;
  e.chuteLacet = e.chuteRoulis = e.chuteTangage = e.chuteBoule = e.chuteLift = 0;
}
