// Where sled and rider are drawn: between two simulation steps, turned, tilted to the snow and
// squashed by landings. Nothing here feeds back into the ride.
import { CRIS, playDistant } from '../../audio/audio-jeu';
import { sledOut } from '../../audio/sons-luge';
import { doitJouerWouhou, estGrandSaut } from '../../audio/wouhou';
import { partEn } from '../../commun/cadence';
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { muet } from '../../commun/muet';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge, lugeEcrite, PAS_S, surNeige, VITESSE_MS } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { hauteurReliefU, hGlisseU, hJeuU } from '../appuis/sol-jouable';
import { grindLisse } from '../figures/grind';
import { tangageRail } from '../figures/grind-pose';
import { assiedsLuge } from './assise-luge';
import { etatLugeur } from './lugeur';
import { corps, poseLugeur } from './lugeur-corps';

export const reglages = {
  PITCH_GAIN: 1,
  /** Pitch in radians for all the weight forward. */
  PUMP_LEAN: 0.14,
  /** Share of a side slope that the sled shows as it enters it. */
  BANK_TERRAIN: 0.85,
  BANK_REDRESSE: 0.03,
  /** Roll in radians at full steering. */
  BANK_LUGE_AMT: 0.45,
  /** The shout waits for the top of a flight. Off, it comes as soon as the jump is big. */
  ENABLE_ZENITH: true,
};

/** Speed in m/s from which the drawn sled follows the angle of its flight, which is upright without any. */
const VOL_FRANC = 8;

const PENTE_M = 2.5;
const DEVERS_M = 0.75;

/** A key turns the steering over at once; a sled doesn't. */
const PART_VIRAGE = 0.25;

let devers = 0;
let virage = 0;
/** Pitch and roll as shown, seen along the way of the sled. */
let pique = 0;
let penche = 0;
/** The snow carried the sled in the last image. */
let portee = false;
/** The rider has shouted in this flight. */
let crie = false;

/** A teleport must not show the side slope of the place just left. */
export function bankRaz(): void {
  devers = virage = 0;
}

/** The sled now moves the other way, and is drawn as it stood. */
export function inclineRetourne(): void {
  pique = -pique;
  penche = -penche;
}

/** Rise of the ground from behind to ahead (or left to right), as an angle. */
function angleSol(dx: number, dz: number, metres: number): number {
  const du = (dx * metres) / worldMeters;
  const dv = (dz * metres) / worldMeters;
  const { rx, rz } = etatLuge;
  return Math.atan2(hGlisseU(rx + du, rz + dv) - hGlisseU(rx - du, rz - dv), 2 * metres);
}

function tangage(): number {
  const { airborne, simPitch, slide, ryaw, s } = etatLuge;
  if (airborne) return simPitch * Math.min(1, (s * VITESSE_MS) / VOL_FRANC);
  if (slide) return tangageRail(slide);
  const pente = -angleSol(Math.sin(ryaw), Math.cos(ryaw), PENTE_M);
  const pompe = corps.pWeightVis * reglages.PUMP_LEAN * (1 - etatLuge.brakePosture);
  return pente * reglages.PITCH_GAIN + pompe;
}

/** The rider comes upright on a steady traverse: only the change of the side slope shows. */
function roulisTerrain(n: number): number {
  const r = reglages;
  const suit = partEn(n, r.BANK_REDRESSE);
  if (!surNeige()) {
    devers -= devers * suit;
    return 0;
  }
  const { ryaw } = etatLuge;
  const brut = angleSol(Math.cos(ryaw), -Math.sin(ryaw), DEVERS_M);
  devers += (brut - devers) * suit;
  return (brut - devers) * r.BANK_TERRAIN;
}

/** Tilts the sled along its way, however the rider is turned against it. */
function incline(dt: number): void {
  const n = dt / PAS_S;
  const { airborne, slide, sautPropre } = etatLuge;
  lugeEcrite.grindVis = grindLisse(etatLuge.grindVis, slide?.grind ?? 0, dt);
  // Off a lip the sled keeps the angle at which it was thrown up; who jumps pulls it up himself.
  if (airborne && portee && !sautPropre) pique = tangage();
  portee = surNeige();
  pique += (tangage() - pique) * partEn(n, airborne ? 0.35 : 0.25);
  const but = etatLuge.lastSteer * reglages.BANK_LUGE_AMT - etatLuge.bdSide * 0.3;
  virage += (but - virage) * partEn(n, PART_VIRAGE);
  penche += (virage + roulisTerrain(n) - penche) * partEn(n, 0.12);
  // A bar is narrow: the sled hardly leans on it.
  if (slide) penche = grindLisse(penche, 0, dt);
  const { rotation } = etatVue.rider;
  const tour = rotation.y - etatVue.RYAW;
  rotation.x = pique * Math.cos(tour) - penche * Math.sin(tour);
  rotation.z = pique * Math.sin(tour) + penche * Math.cos(tour);
}

function ecrase(dt: number): void {
  const q = etatLuge.squash;
  etatVue.rider.scale.set(1 + 0.22 * q, 1 - 0.42 * q, 1 + 0.22 * q);
  if (!etatJeu.paused) lugeEcrite.squash = q * 0.82 ** (dt / PAS_S);
}

/** A big jump opens the arms, and earns one shout at its top. */
function grandSaut(): void {
  const { started, airborne, vy, rx, rz, ry } = etatLuge;
  if (!airborne) {
    lugeEcrite.brasGrandSaut = false;
    crie = false;
    return;
  }
  const hauteur = hauteurReliefU(rx, rz, ry);
  if (estGrandSaut(airborne, hauteur)) lugeEcrite.brasGrandSaut = true;
  if (!doitJouerWouhou(started, airborne, hauteur, vy, reglages.ENABLE_ZENITH, crie)) return;
  crie = true;
  try {
    playDistant(CRIS.wouhou, {
      volume: 0.6,
      cutoff: 13_000,
      reverb: 0.22,
      // No two shouts are the same.
      rate: 0.95 + 0.1 * Math.random(),
      dest: sledOut(),
    });
  } catch (e) {
    muet(e, 'luge:cri');
  }
}

/** Each image, after the simulation steps. */
export function lugeAffichee(dt: number): void {
  const { rider, RX, RZ, RY, RYAW, RSPIN } = etatVue;
  grandSaut();
  rider.position.set(wX(RX), Math.max(RY, hJeuU(RX, RZ)), wZ(RZ));
  rider.rotation.y = RYAW + RSPIN + etatLuge.slideVis + etatLuge.switchVis;
  ecrase(dt);
  if (!etatJeu.paused) incline(dt);
  // The silhouette has no runners: it lies on the snow.
  if (etatLugeur.riderLuge) assiedsLuge(etatLugeur.riderLuge, etatJeu.paused ? 0 : dt);
  poseLugeur(dt);
}
