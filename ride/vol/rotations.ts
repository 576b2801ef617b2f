// Spins in the air and riding backwards. Both turn the drawn rider alone: nose, path and speed go
// on as they were, and the controls are never inverted.

import { playPoof } from '../../audio/sons-luge';
import { clampv, doux, lerpv } from '../../commun/calcul';
import { muet } from '../../commun/muet';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge, lugeEcrite, MAX_SPEED, PAS_S } from '../../etat/etat-luge';
import { angleProche } from '../../terrain/formes/versants';
import { reglages as reglagesFigures, trickAjoute } from '../figures/chaine-tricks';
import { carreActive } from '../glisse/glisse-v2';
import { pasLuge } from '../glisse/pas-luge';
import { reglages as caps, gainPlafonne } from '../glisse/vitesse-plafond';

import { croixRotation, ecartPente, verdictRotation } from './rotation-verdict';

export const reglages = {
  ENABLE_TRICK_360: true,
  /** Turns per second at full trigger, and how fast the spin follows it. */
  TRICK_SPIN_MAX: 1,
  TRICK_ACCEL: 4.2,
  /** A boost asks for whole turns, up to this part of one, and for the nose down the slope. */
  TRICK_TOL_TOUR: 0.16,
  TRICK_TOL_CAP: 0.42,
  /** Speed for each clean turn, two at most. */
  TRICK_BOOST: 0.3,
  ENABLE_SWITCH: true,
  /** How near to a half-turn a rotation must end, in half-turns. */
  SWITCH_TOL: 0.22,
  /** Least rotation that is meant, in radians. */
  SWITCH_SORTIE: 0.6,
  /** Seconds in which the rider comes round, one way or the other. */
  SWITCH_DUREE: 0.34,
  /** Off, the turn counts images instead of time. */
  ENABLE_SWITCH_HORLOGE: true,
  /** Look over the shoulder while riding backwards, in radians. */
  SWITCH_REGARD: 0.61,
  /** In a pause the turn stands still. */
  ENABLE_PAUSE_SWITCH: true,
};

/** Bones that share that look: the back stays straight. */
export const SWITCH_PARTS = [
  ['Neck', 0.5],
  ['Head', 0.5],
] as const;

/** Rotation below which a landing asks for no turn, in radians. */
const SPIN_MIN = 0.5;
const TOUR = 2 * Math.PI;

/** One step: in the air the triggers turn the rider. */
export function spinPas(): void {
  const e = lugeEcrite;
  const r = reglages;
  if (!r.ENABLE_TRICK_360 || !e.airborne) {
    e.spinV = 0;
    return;
  }
  const ecart = pasLuge.pad.spin * r.TRICK_SPIN_MAX - e.spinV;
  const accel = r.TRICK_ACCEL * PAS_S;
  e.spinV += clampv(ecart, -accel, accel);
  e.spin += e.spinV * PAS_S * TOUR;
}

function souffle(force: number): void {
  try {
    playPoof(force);
  } catch (e) {
    muet(e, 'rotations:son');
  }
}

const degres = (rad: number): number => Math.round((rad * 180) / Math.PI);

/** Judges the spin at the moment of contact, and hands it on to the stance. */
export function rotationJugee(): void {
  const e = lugeEcrite;
  const avant = e.switchOn;
  if (e.started && reglages.ENABLE_TRICK_360 && Math.abs(e.spin) > SPIN_MIN) {
    jugeTours();
    if (reglages.ENABLE_SWITCH) jugeSwitch();
  }
  if (e.started && reglagesFigures.ENABLE_TRICK_SCORE) {
    const { demi, credite, ratee } = verdictSpin();
    if (credite) trickAjoute({ type: 'rot', demi });
    // A change of stance is never a failure.
    else if (ratee && e.switchOn === avant) croixRotation();
  }
  switchRecoit(e.spin);
  e.spinFin = e.spin;
  e.spinVFin = e.spinV;
  e.spin = 0;
  e.spinV = 0;
}

/** What the rotation under way would count for. */
export function verdictSpin() {
  return verdictRotation(etatLuge.spin, reglages.SWITCH_TOL, reglages.SWITCH_SORTIE);
}

/** Whole turns that end with the nose down the slope give speed. */
function jugeTours(): void {
  const e = lugeEcrite;
  const r = reglages;
  const tours = e.spin / TOUR;
  const n = Math.round(tours);
  const reste = Math.abs(tours - n);
  const cap = ecartPente((carreActive() ? e.tyaw : e.ryaw) + e.spin);
  const dit = `${tours.toFixed(2)} tour, reste ${degres(reste * TOUR)}°, cap ${degres(cap)}°`;
  if (n === 0 || reste >= r.TRICK_TOL_TOUR || Math.abs(cap) >= r.TRICK_TOL_CAP) {
    const limites = `${degres(r.TRICK_TOL_TOUR * TOUR)}° et ${degres(r.TRICK_TOL_CAP)}°`;
    console.log(`[360] raté : ${dit} (au plus ${limites})`);
    return;
  }
  const voulue = e.s + r.TRICK_BOOST * Math.min(2, Math.abs(n));
  e.s = gainPlafonne(e.s, voulue, MAX_SPEED * 1.5, caps.ENABLE_BOOST_EXCEDENT);
  souffle(0.5);
  console.log(`[360] ${dit} → BOOST`);
}

/** A half-turn puts the rider backwards; any clear rotation brings him back. */
function jugeSwitch(): void {
  const e = lugeEcrite;
  const { demi, credite, tentee } = verdictSpin();
  const entre = !e.switchOn && credite && demi % 2 === 1;
  if (!entre && !(e.switchOn && tentee)) return;
  e.switchOn = entre ? 1 : 0;
  if (entre) e.switchCote = e.spin >= 0 ? 1 : -1;
  souffle(0.4);
  console.log(`[180] ${entre ? 'en arrière' : 'remis dans le sens'} : ${degres(e.spin)}°`);
}

/** Turns the drawn rider to the stance `cible` (0 forward, 1 backwards) from where he is. */
export function switchVers(cible: number): void {
  const e = lugeEcrite;
  e.swT = 0;
  e.swDe = e.switchVis;
  e.swDeK = e.switchTete;
  e.swCible = cible;
}

/**
 * Gives `angle` (radians of drawn rotation) to the stance, so that the rider doesn't jump when a
 * flight, a rail or a fall ends; he then eases to the stance in force, by the shorter way.
 */
export function switchRecoit(angle: number): void {
  if (!reglages.ENABLE_SWITCH) return;
  const e = lugeEcrite;
  const cible = e.switchOn * Math.PI;
  e.switchVis = cible + angleProche(e.switchVis + angle - cible);
  switchVers(e.switchOn);
}

/** Moves the rider's turn on by `dt` seconds; body and look over the shoulder go together. */
export function switchMaj(dt: number): void {
  const e = lugeEcrite;
  if (!reglages.ENABLE_SWITCH) return;
  if (e.swCible !== e.switchOn) switchVers(e.switchOn);
  e.swT = Math.min(1, e.swT + dt / reglages.SWITCH_DUREE);
  const part = doux(e.swT);
  e.switchVis = lerpv(e.swDe, e.swCible * Math.PI, part);
  e.switchTete = lerpv(e.swDeK, e.swCible, part);
}

let tImage = 0;

/** Once an image, in a pause too; `maintenant` is in milliseconds. */
export function switchImage(maintenant: number): void {
  const dt = tImage === 0 ? 0 : Math.max(0, (maintenant - tImage) / 1000);
  tImage = maintenant;
  if (etatJeu.paused && reglages.ENABLE_PAUSE_SWITCH) return;
  switchMaj(reglages.ENABLE_SWITCH_HORLOGE ? dt : PAS_S);
}
