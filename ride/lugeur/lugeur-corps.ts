// A body that lives: it leans into turns, folds on landings, pumps, breathes and flinches.
import { partEn } from '../../commun/cadence';
import { clampv } from '../../commun/calcul';
import { etatEnfoncement } from '../../effects/traces/enfoncement';
import { etatJeu } from '../../etat/etat-jeu';
import { BASE_SPEED, etatLuge, leanMax, PAS_S } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { hJeuU } from '../appuis/sol-jouable';
import { GRIND_BUSTE } from '../figures/grind';
import type { OsParNom } from '../modeles/models-lugeur';
import { reglages as rotations, SWITCH_PARTS } from '../vol/rotations';
import { etatLugeur } from './lugeur';
import { ballantsMaj } from './lugeur-ballants';
import { updatePanWind } from './lugeur-echarpe';
import { applyVeskoSeatedPose, flinchMaj, type Gestes, IMMOBILE, tourne } from './lugeur-pose';

export const reglages = {
  /** Lean of the body in a full turn and in a full brake drift. */
  RIDER_BANK_AMT: 0.55,
  BD_BANK: 0.55,
  SHOULDER_TWIST_ANG: 0.17,
  /** Bend of the back for all the weight forward. Leaning back bends it half as much. */
  SPINE_PUMP: -0.85,
  BACK_LEAN: 0.5,
  SUSP_HP: 0.035,
  RIDER_SUSP_AMT: 1,
};

/** What the body does now; others read it, only this file writes it. */
export const corps = {
  /** Weight of the body as shown: the ride keeps the raw one. */
  pWeightVis: 0,
  bankHead: 0,
};

/** How he holds himself now, for authors to read. */
export const gestes: Gestes = { ...IMMOBILE };
let torsion = 0;
let suspVel = 0;
/** Sixtieths of a second that the spring hasn't played yet: it plays whole ones. */
let suspReste = 0;
let solAvant = 0;
let descente = 0;

/** `n`: sixtieths of a second that this image lasts. */
function penche(n: number): void {
  const r = reglages;
  const virage = clampv(etatLuge.carveLean / leanMax(), -1, 1);
  const but = virage * r.RIDER_BANK_AMT + etatLuge.bdSide * r.BD_BANK;
  // The hips lead, the chest follows, the head comes last.
  gestes.bankHip += (but - gestes.bankHip) * partEn(n, 0.24);
  gestes.bankChest += (but - gestes.bankChest) * partEn(n, 0.14);
  corps.bankHead += (but - corps.bankHead) * partEn(n, 0.13);
  torsion += (-etatLuge.lastSteer * r.SHOULDER_TWIST_ANG - torsion) * partEn(n, 0.14);
}

/** Swallows the steady descent of a slope and answers to what breaks it. */
function suspend(sol: number, n: number): void {
  suspReste += n;
  const pas = Math.floor(suspReste + 1e-6);
  if (pas === 0) return;
  suspReste -= pas;
  const brut = etatLuge.airborne ? 0 : clampv((sol - solAvant) / pas, -1, 1);
  solAvant = sol;
  const e = etatEnfoncement;
  for (let i = 0; i < pas; i++) {
    descente += (brut - descente) * reglages.SUSP_HP;
    suspVel += (-0.9 * (brut - descente) - 0.18 * e.suspComp) * reglages.RIDER_SUSP_AMT;
    suspVel *= 0.72;
    e.suspComp = clampv(e.suspComp + suspVel, -0.4, 0.6);
  }
}

function vit(dt: number): void {
  const n = dt / PAS_S;
  corps.pWeightVis += (etatLuge.pWeight - corps.pWeightVis) * partEn(n, 0.18);
  gestes.tpose += ((etatLuge.brasGrandSaut ? 1 : 0) - gestes.tpose) * partEn(n, 0.25);
  penche(n);
  suspend(hJeuU(etatVue.RX, etatVue.RZ), n);
  flinchMaj(dt);
  if (etatLugeur.riderCorps) ballantsMaj(etatLugeur.riderCorps, corps.bankHead, dt);
  const repos = 1 - Math.min(1, etatLuge.s / BASE_SPEED);
  gestes.breathe = Math.sin(performance.now() * 0.0026) * 0.038 * repos;
}

/** Poses the skeleton for this image. In a pause the body stands still. */
export function poseLugeur(dt: number): void {
  const bones = etatLugeur.riderBones;
  if (!bones) return;
  if (!etatJeu.paused) vit(dt);
  const poids = corps.pWeightVis < 0 ? corps.pWeightVis * reglages.BACK_LEAN : corps.pWeightVis;
  gestes.crouch = 0.5 * etatLuge.landComp;
  const { brakePosture, grindVis } = etatLuge;
  const pompe = poids * reglages.SPINE_PUMP * (1 - brakePosture);
  gestes.spine = pompe * (1 - Math.abs(grindVis)) + grindVis * GRIND_BUSTE;
  etatVue.rider.updateMatrixWorld(true);
  applyVeskoSeatedPose(bones, etatLugeur.posePerso, gestes);
  if (Math.abs(torsion) > 0.001) tourne(bones.get('Spine02'), 'y', torsion);
  regardeDerriere(bones);
  updatePanWind(dt);
}

/** Riding backwards, he looks over the shoulder by which he came round. */
function regardeDerriere(bones: OsParNom): void {
  const { switchTete, switchCote } = etatLuge;
  if (switchTete === 0) return;
  const angle = switchTete * switchCote * rotations.SWITCH_REGARD;
  for (const [nom, part] of SWITCH_PARTS) tourne(bones.get(nom), 'y', angle * part);
}
