// Vertical half of a simulation step: the sled follows the snow, leaves it, flies and lands. It
// leaves it at the lip of a climb that throws it up, or when the rider jumps, which works anywhere.
//
// Rises and vertical speeds are metres per step.

import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { neigeDecollage, neigeLevre, neigeVolMaj } from '../../effects/gerbe/neige-decollage';
import { etatLuge, lugeEcrite, PAS_S, VITESSE_MS } from '../../etat/etat-luge';
import { ssm } from '../../terrain/hauteurs/noise';
import { hGlisseU } from '../appuis/sol-jouable';
import { chainePas } from '../figures/chaine-tricks';
import { gapRaz } from '../figures/gap-jeu';
import { type Elan, pasLuge, type Verrou } from '../glisse/pas-luge';
import { avalageFacteur } from '../glisse/sensations-luge';
import { atterrit } from './atterrissage';
import { LAND_COMP_READY, qualitePop, sautPermis, vyPop } from './ollie-reglages';
import { spinPas } from './rotations';
import { G_SCALE, G_WORLD } from './saut';
import { G_SCALE_VOL, metresPas, volPas } from './vol';

export const reglages = {
  /** Off, lips throw the sled by the game's first law: a weaker throw is enough. */
  ENABLE_JUMP_V2: true,
  /** But by that law the ground must also drop away faster than the sled can fall. */
  LAUNCH_REQUIRE_CENTRI: true,
  /** Share of a lip's rise that becomes flight. */
  LAUNCH_VY_GAIN: 0.49,
  /** Big take-offs lose up to this share, from the first speed on and in full from the second. */
  ENABLE_BIG_JUMP_TAME: true,
  BIG_JUMP_TAME_AMT: 0.5,
  BIG_JUMP_VY_SMALL: 0.1,
  BIG_JUMP_VY_BIG: 0.18,
  /** Weakest take-off that the snow gives, at the world's own weight. */
  MIN_LAUNCH_VY: 0.05,
  /** A jump asked for just after the snow was left still counts. */
  ENABLE_COYOTE: true,
  COYOTE_S: 0.12,
  /** Leaning back over a crest swallows it. */
  ENABLE_AVALAGE_BOSSE: true,
  ENABLE_LIP_SPRAY: true,
};

/** Seconds of riding before the first take-off. */
const RODAGE_S = 0.5;
/** Half of the stretch, as a share of the map, over which a crest is measured: 8 m. */
export const PORTEE = 0.0016;
/** Highest step up, in metres, that is still the sill of a ramp. */
const FLANC_M = 0.3;
/** Rise above the general slope that counts as a bump. */
const BOSSE_MIN = 0.0002;

/** `gy` is the ground that carries the sled at its new place (`solKickU`). */
export function vstep(gy: number): void {
  const e = lugeEcrite;
  const p = pasLuge;
  neigeVolMaj(PAS_S);
  spinPas();
  chainePas();
  p.montee = monteeSol(gy);
  e.trend = 0.97 * e.trend + 0.03 * p.montee;
  p.auSol = !e.airborne;
  p.levre = p.auSol && creteFranchie(p.montee - e.trend) ? Math.max(0, e.lipClimb) : null;
  if (e.landComp > 0) e.landComp *= 0.82;
  coyotePas();
  if (p.auSol) suitLeSol(gy);
  else {
    volPas(gy);
    if (e.ry <= gy) atterrit(gy);
  }
  e.prevGroundY = gy;
}

/**
 * Rise of the ground in this step. More than the sled has moved is no slope but a wall: the flank
 * or the end of a kicker, which must not throw the sled up. Nor is it a ramp that pushes the sled.
 */
function monteeSol(gy: number): number {
  const e = lugeEcrite;
  const montee = gy - e.prevGroundY;
  if (montee > FLANC_M && !e.airborne) e.surTremplin = true;
  const chemin = Math.hypot(wX(e.rx) - e.avantRelief.x, wZ(e.rz) - e.avantRelief.z);
  return montee > chemin ? 0 : montee;
}

/** Follows a climb and tells the step in which it ends; `lipClimb` is then its steepest rise. */
function creteFranchie(bosse: number): boolean {
  const e = lugeEcrite;
  if (bosse > BOSSE_MIN) {
    e.wasClimbingV = true;
    e.climbPeak = Math.max(e.climbPeak, bosse);
    e.climbPeakReal = Math.max(e.climbPeakReal, pasLuge.montee);
  }
  const flechit = e.climbPeak > 2 * BOSSE_MIN && bosse < 0.3 * e.climbPeak;
  if (!e.wasClimbingV || (bosse > BOSSE_MIN && !flechit)) return false;
  e.wasClimbingV = false;
  e.lipClimb = e.climbPeakReal;
  pasLuge.levreBosse = e.climbPeak;
  e.climbPeak = 0;
  e.climbPeakReal = 0;
  return true;
}

function suitLeSol(gy: number): void {
  const e = lugeEcrite;
  const p = pasLuge;
  const fx = Math.sin(e.tyaw);
  const fz = Math.cos(e.tyaw);
  const d = PORTEE * worldMeters;
  const devant = hGlisseU(e.rx + fx * PORTEE, e.rz + fz * PORTEE);
  const derriere = hGlisseU(e.rx - fx * PORTEE, e.rz - fz * PORTEE);
  e.ry = gy;
  e.simPitch = p.tangageNez = Math.atan2(derriere - devant, 2 * d);
  p.courbureNez = (devant - 2 * gy + derriere) / (d * d);
  p.vNez = e.s * VITESSE_MS;

  const jette = p.levre !== null && levreJette();
  const qualite = qualitePop(e.crestPop);
  const saute = qualite > 0.02 && sautPermis(p.courbureNez);
  p.occasion = jette || saute;
  if (!p.occasion) return;
  p.verrou = verrou();
  if (p.verrou) return;
  const naturel = vyNaturel(p.levre ?? Math.max(0, p.montee), e.pWeight);
  const pop = saute ? vyPop(e.crestPop, qualite, p.courbureNez) : 0;
  // Whatever the snow gives, the rider's own jump keeps its height.
  const vy = Math.max(dompte(naturel + pop), pop);
  const montee = Math.max(p.montee, ((devant - gy) / d) * metresPas(e.s));
  if (p.levre === null && vy < montee) {
    // Snow that rises faster than this jump would take it back at once: it waits for the lip.
    e.olliePoseTampon = e.crestPop;
    p.occasion = false;
    return;
  }
  p.vyOffert = vy;
  const porte = vy > plancherEnvol();
  if (porte || saute) decollePas(vy, fx, fz, jette ? (porte ? 'NAT' : 'COURBE') : 'POP');
  else e.vy = 0;
}

/** What the ground's curve asks of a sled that follows it, and what its weight gives, in m/s². */
export const courbeDemande = (): number => -pasLuge.courbureNez * pasLuge.vNez ** 2;
export const courbeTient = (): number => G_WORLD * G_SCALE_VOL * Math.cos(pasLuge.tangageNez);

/** May the lip that the sled has come to throw it up? */
function levreJette(): boolean {
  const { ENABLE_JUMP_V2, LAUNCH_REQUIRE_CENTRI } = reglages;
  return ENABLE_JUMP_V2 || !LAUNCH_REQUIRE_CENTRI || courbeDemande() > courbeTient();
}

/** What keeps a sled down that has an occasion to take off. */
function verrou(): Verrou | null {
  const { tRun, slide, landComp } = etatLuge;
  if (tRun <= RODAGE_S) return 'TRun';
  if (slide) return 'Slide';
  return landComp >= LAND_COMP_READY ? 'Land' : null;
}

/** What a lip that rises by `levre` gives to a rider who leans by `poids`. */
function vyNaturel(levre: number, poids: number): number {
  const avale = reglages.ENABLE_AVALAGE_BOSSE ? avalageFacteur(Math.max(0, -poids)) : 1;
  return reglages.LAUNCH_VY_GAIN * levre * avale;
}

/** Big take-offs are softened, or a fast sled would fly out of the slope. */
function dompte(vy: number): number {
  const r = reglages;
  if (!r.ENABLE_BIG_JUMP_TAME) return vy;
  const part = (vy - r.BIG_JUMP_VY_SMALL) / (r.BIG_JUMP_VY_BIG - r.BIG_JUMP_VY_SMALL);
  return vy * (1 - r.BIG_JUMP_TAME_AMT * ssm(part));
}

/** Weakest natural take-off: a heavier flight leaves the snow less often. */
export function plancherEnvol(): number {
  const { ENABLE_JUMP_V2, MIN_LAUNCH_VY } = reglages;
  return ENABLE_JUMP_V2 ? (MIN_LAUNCH_VY * G_SCALE_VOL) / G_SCALE : MIN_LAUNCH_VY;
}

/** Turns part of the speed upwards. */
function decollePas(vy: number, fx: number, fz: number, elan: Elan): void {
  const e = lugeEcrite;
  e.crestPop = 0;
  const avant = Math.max(1e-6, metresPas(e.s));
  e.s *= Math.sqrt(Math.max(0, 1 - (vy * vy) / (avant * avant)));
  envol(vy, fx, fz, elan);
  if (reglages.ENABLE_LIP_SPRAY) neigeLevre(Math.min(1, vy / 0.18));
}

/** Starts a flight off the snow in the direction fx, fz. */
export function envol(vy: number, fx: number, fz: number, elan: Elan): void {
  quitteAppui(vy, fx, fz, elan);
  // Whoever hasn't jumped yet still may.
  lugeEcrite.coyoteArme = reglages.ENABLE_COYOTE && elan !== 'POP';
  neigeDecollage();
}

/** The same off anything: nothing is thrown up. */
export function quitteAppui(vy: number, fx: number, fz: number, elan: Elan | null = null): void {
  const e = lugeEcrite;
  e.vy = pasLuge.faits.vyEnvol = vy;
  pasLuge.faits.elan = elan;
  e.airborne = true;
  e.sautPropre = elan === 'POP';
  e.airPeak = 0;
  e.airT = 0;
  e.coyoteT = 0;
  e.coyoteArme = false;
  e.brasGrandSaut = false;
  e.volGache = false;
  e.airVx = fx;
  e.airVz = fz;
  e.simPitch = Math.atan2(-vy, Math.max(0.001, metresPas(e.s)));
  gapRaz();
}

/** A flick in the first moments of a flight that the snow gave. */
function coyotePas(): void {
  const e = lugeEcrite;
  if (!e.coyoteArme || !e.airborne || e.slide) return;
  e.coyoteT += PAS_S;
  if (e.coyoteT > reglages.COYOTE_S) {
    e.coyoteArme = false;
    return;
  }
  const qualite = qualitePop(e.crestPop);
  if (qualite <= 0.02) return;
  const vy = vyPop(e.crestPop, qualite);
  e.vy += vy;
  pasLuge.faits.vyTardif = vy;
  e.crestPop = 0;
  e.coyoteArme = false;
}
