// What hangs from the rider and trails behind his movements: pompom, bag, mittens, and his own
// body at the top of a big jump. The springs are tuned by sixtieths of a second and play whole ones,
// so that they swing alike on every screen.
import type { Object3D } from 'three';
import { clampv } from '../../commun/calcul';
import { etatLuge, MAX_SPEED, PAS_S } from '../../etat/etat-luge';
import { ssm } from '../../terrain/hauteurs/noise';
import { hauteurReliefU } from '../appuis/sol-jouable';
import { uVetements } from './lugeur-vetements';

export const reglages = {
  ENABLE_POMPON: true,
  POM_AMP: 1.2,
  ENABLE_SAC: true,
  SAC_AMP: 0.5,
  ENABLE_MIT: true,
  MIT_AMP: 1,
  ENABLE_AIR_LIFT: true,
  /** Full lift of the body off the sled, in the units of its parent. */
  AIR_LIFT_AMP: 0.16,
  /** Heights of a jump in metres from which the body lifts, and lifts fully. */
  AIR_LIFT_H0: 1.5,
  AIR_LIFT_H1: 2.8,
  /** Vertical speed in metres per step at which he isn't weightless yet, or no more. */
  AIR_LIFT_VY: 0.2,
};

const repos = {
  pomX: 0,
  pomV: 0,
  sac: 0,
  sacV: 0,
  leve: 0,
  /** Lift that the body now has. */
  leveMis: 0,
  serre: 0,
};
const b = { ...repos };
/** Where the pompom and the bag are in their own swing. */
let phasePom = 0;
let phaseSac = 0;
/** Sixtieths of a second that no step has played yet. */
let reste = 0;

/** A new rider sits on his sled. */
export function ballantsRaz(): void {
  Object.assign(b, repos);
}

/** It hangs away from the bank, and swings wider and quicker with the speed. */
function pompon(tete: number): void {
  const r = reglages;
  const sr = Math.min(1, etatLuge.s / MAX_SPEED);
  phasePom += (1.3 + 0.6 * sr) * PAS_S;
  b.pomV = (b.pomV + (-0.016 * tete - b.pomX) * 0.3) * 0.82;
  b.pomX += b.pomV;
  const balance = Math.sin(phasePom) * (0.008 + 0.02 * sr);
  uVetements.uPomOff.value.x = r.ENABLE_POMPON ? (b.pomX + balance) * r.POM_AMP : 0;
}

/** It floats up in the air, and rebounds after the landing. */
function sac(hauteur: number): void {
  const { ENABLE_SAC, SAC_AMP } = reglages;
  phaseSac += 6 * PAS_S;
  b.sacV = (b.sacV + (Math.min(1, hauteur / 2.5) - b.sac) * 0.09) * 0.88;
  b.sac += b.sacV;
  const e = Math.max(0, b.sac);
  const leve = e * e * (3 - 2 * Math.min(1, e));
  const tremble = b.sac > 0.02 ? Math.sin(phaseSac) * 0.016 : 0;
  const amp = ENABLE_SAC ? SAC_AMP : 0;
  uVetements.uSacOff.value.set(0, (leve * 0.13 + tremble) * amp, leve * 0.075 * amp);
}

function moufles(): void {
  const but = Math.min(1, etatLuge.lastBrake + 0.7 * etatLuge.pumpPush);
  b.serre += (but - b.serre) * (but > b.serre ? 0.5 : 0.12);
  uVetements.uMitGrip.value.y = reglages.ENABLE_MIT ? -b.serre * reglages.MIT_AMP : 0;
}

/** At the top of a big jump the rider is weightless. */
export function apesanteur(hauteur: number, vy: number): number {
  const { AIR_LIFT_H0: h0, AIR_LIFT_H1: h1, AIR_LIFT_VY } = reglages;
  const grand = ssm(clampv((hauteur - h0) / Math.max(0.001, h1 - h0), 0, 1));
  return grand * Math.max(0, 1 - Math.abs(vy) / AIR_LIFT_VY);
}

function corpsLeve(hauteur: number): void {
  const but = reglages.ENABLE_AIR_LIFT && hauteur > 0 ? apesanteur(hauteur, etatLuge.vy) : 0;
  b.leve += (but - b.leve) * (but > b.leve ? 0.5 : 0.14);
}

/** Each image that isn't paused. `lugeur` sits on the sled; `tete` is the bank of his head. */
export function ballantsMaj(lugeur: Object3D, tete: number, dt: number): void {
  reste += dt / PAS_S;
  if (reste < 1 - 1e-6) return;
  const { airborne, rx, rz, ry } = etatLuge;
  const hauteur = airborne ? hauteurReliefU(rx, rz, ry) : 0;
  for (; reste >= 1 - 1e-6; reste--) {
    pompon(tete);
    sac(hauteur);
    moufles();
    corpsLeve(hauteur);
    uVetements.uVestePlaque.value *= 0.88;
  }
  const leve = b.leve * reglages.AIR_LIFT_AMP;
  lugeur.position.y += leve - b.leveMis;
  b.leveMis = leve;
}
