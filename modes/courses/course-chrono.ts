// Time of the race under way, and what adds to it: seconds spent outside the corridor, missed gates.
// Leaving the corridor ends nothing. Whether a short cut is worth its price is the rider's choice.
import { actx, masterGain } from '../../audio/audio-jeu';
import { branche, creeGain } from '../../audio/noeuds';
import { virgule } from '../../commun/calcul';
import { duPas, essai } from '../../commun/essai';
import { muet } from '../../commun/muet';
import { PAS_S } from '../../etat/etat-luge';
import { type Couloir, sortieCourse } from './course-couloir';

export const reglages = {
  /** Seconds that a second outside costs. */
  CR_PENALITE_K: 1,
  ENABLE_CR_BIP: true,
  CR_BIP_VOL: 0.34,
};

/** Metres beyond the painted line at which one is outside. */
const SEUIL_M = 0.5;

/** Corridor of each race, null for one that may be ridden anywhere. */
export const crCouloir: (Couloir | null)[] = [];

const horloge = duPas({ pas: 0 });

/** Each simulation step moves the clock of races on, and nothing else does: every machine rides the same time. */
export function horlogeCoursePas(): void {
  horloge.pas++;
}

/** "Now" of the races, in milliseconds. */
export function crMaintenant(): number {
  return (horloge.pas * 1000) / 60;
}

let _crT0 = 0;
let _crPenaliteMs = 0;
/** Seconds outside since the rider left the corridor. */
export let crDehorsT = 0;

/** The race begins now. */
export function courseChronoZero(): void {
  _crT0 = crMaintenant();
  _crPenaliteMs = 0;
}

/** Time of the race under way in ms, with what it was charged. */
export function crMsCourse(): number {
  return crMaintenant() - _crT0 + _crPenaliteMs;
}

export function coursePenalise(ms: number): void {
  _crPenaliteMs += ms;
}

/** Each step of race `i`; the rider is at x, z in metres. */
export function horsTraceMaj(i: number, x: number, z: number): void {
  const couloir = crCouloir[i];
  if (!couloir || sortieCourse(couloir, x, z) <= SEUIL_M) {
    horsTraceRaz();
    return;
  }
  if (crDehorsT === 0) crBip(520, 0.16, 0.8 * reglages.CR_BIP_VOL);
  crDehorsT += PAS_S;
  coursePenalise(1000 * PAS_S * reglages.CR_PENALITE_K);
  affiche(crDehorsT * reglages.CR_PENALITE_K);
}

/** The rider is back on the way, or the race is over. */
export function horsTraceRaz(): void {
  if (crDehorsT === 0) return;
  crDehorsT = 0;
  affiche(0);
}

let panneau: HTMLElement | null = null;
/** Tenths of a second that show now. */
let dixiemes = 0;

/** Price of the way outside, from amber to red; 0 hides it and gives the time its colour back. */
function affiche(s: number): void {
  const d = s > 0 ? Math.max(1, Math.round(s * 10)) : 0;
  if (d === dixiemes) return;
  dixiemes = d;
  panneau ??= document.getElementById('crDehors');
  document.getElementById('timer')?.classList.toggle('hors', d > 0);
  if (!panneau) return;
  panneau.hidden = d === 0;
  panneau.dataset.prix = s < 1 ? 'peu' : s < 3 ? 'moyen' : 'cher';
  const prix = panneau.querySelector('strong');
  if (prix) prix.textContent = `+${virgule(d / 10, 1)} s`;
}

/** A short tone. It never opens the sound by itself: that takes the player's first gesture. */
export function crBip(hertz: number, duree: number, volume: number): void {
  if (essai.enCours || !reglages.ENABLE_CR_BIP || !actx || !masterGain) return;
  try {
    const t = actx.currentTime;
    const note = actx.createOscillator();
    note.type = 'square';
    note.frequency.value = hertz;
    const niveau = creeGain(actx, 0);
    niveau.gain.setValueAtTime(0.0001, t);
    niveau.gain.exponentialRampToValueAtTime(Math.max(0.0002, volume), t + 0.01);
    niveau.gain.exponentialRampToValueAtTime(0.0001, t + duree);
    branche(note, niveau, masterGain);
    note.start(t);
    note.stop(t + duree + 0.02);
  } catch (e) {
    muet(e, 'course:bip');
  }
}
