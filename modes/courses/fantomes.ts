// Ghosts: the line of the timed run is kept when it is a record, and rides beside the player until he
// beats it. Races and descents share all of it. What is compared differs: in a race the same place,
// in a descent, where everybody rides where he likes, the same distance from the summit.
import { virgule } from '../../commun/calcul';
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { etatDescente } from '../../etat/etat-descente';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { POST_NOMS } from '../../terrain/formes/versants';
import { coupChrono, coupChronoReset } from '../descentes/chrono-coup';
import { records } from '../progres/records';
import { DESC_MAX, FANT_STRIDE, type Fantome } from '../progres/temps';
import { nomCourse } from './course';
import { crMsCourse } from './course-chrono';
import {
  type PointLigne,
  placeAuTemps,
  rangAuTemps,
  rangProche,
  tempsAuRayon,
} from './fantome-ligne';
import { fantomeCache, fantomeMontre, ligneRecord } from './fantome-luge';

export const reglages = {
  ENABLE_FANTOME: true,
  /** In a timed descent the record's line lies on the snow ahead. Off, it shows where the ghost has been. */
  ENABLE_LIGNE_RECORD: true,
  /** The seconds ahead of the record or behind it show beside the bar. */
  ENABLE_ECART_CHRONO: true,
};

/** Metres between two points of a line. */
const FANT_PAS = 6;
/** Metres from the record's line beyond which a race says nothing of its time. */
const CE_LOIN_M = 150;
/** Seconds for which a ghost still shows at its end. */
const RESTE_S = 0.5;

/** The next point begins a new line. */
export function traceVide(): void {
  etatDescente.crTrace.length = 0;
  etatDescente.crTLx = 1e9;
  etatDescente.crTLz = 1e9;
}

/** Adds the place x, z (metres), reached after `s` seconds, unless the last one is close by. */
export function traceAjoute(x: number, z: number, s: number): void {
  const d = etatDescente;
  if (Math.hypot(x - d.crTLx, z - d.crTLz) < FANT_PAS) return;
  d.crTLx = x;
  d.crTLz = z;
  if (d.crTrace.length >= DESC_MAX) return;
  d.crTrace.push(Math.round(x * 10) / 10, Math.round(z * 10) / 10, Math.round(s * 100) / 100);
}

/** A descent is being timed, and no race. */
function descenteChronometree(): boolean {
  const { crEnCours, chrono } = etatDescente;
  return crEnCours < 0 && chrono && etatLuge.started && !etatJeu.arriveeOuverte;
}

/** Each simulation step: records the line of a timed descent. */
export function traceNote(): void {
  if (!descenteChronometree()) return;
  traceAjoute(wX(etatLuge.rx), wZ(etatLuge.rz), etatLuge.elapsed);
}

/** The line of a record becomes the ghost of its run, as does any line while there is none. */
export function gardeFantome(nom: string, ms: number, record: boolean): boolean {
  const { crTrace } = etatDescente;
  if (!reglages.ENABLE_FANTOME || crTrace.length < 2 * FANT_STRIDE) return false;
  if (records.f[nom] && !record) return false;
  records.f[nom] = { ms, pts: crTrace.slice() };
  return true;
}

/** Point of the record's line where the rider is. Each run looks for it from the start. */
let rang = 0;

/** Takes the ghost off the mountain, and what compares with it off the screen. */
export function fantEteint(): void {
  rang = 0;
  fantomeCache();
  marque(Number.NaN, 0);
}

const place: PointLigne = { x: 0, z: 0, cap: 0 };

/** Once per image of the ride. */
export function fantomeMaj(): void {
  const { COURSES, crEnCours, versantCible } = etatDescente;
  const course = crEnCours >= 0;
  if (!reglages.ENABLE_FANTOME || !etatJeu.playing || !(course || descenteChronometree())) {
    fantEteint();
    return;
  }
  const nom = course ? nomCourse(COURSES[crEnCours], crEnCours) : POST_NOMS[versantCible];
  const fantome = records.f[nom];
  if (fantome) rejoue(fantome, course ? crMsCourse() / 1000 : etatLuge.elapsed, course);
  else fantEteint();
}

/** Shows the ghost where it was after `t` seconds, and how the player does against it. */
function rejoue({ pts }: Fantome, t: number, course: boolean): void {
  const x = wX(etatLuge.rx);
  const z = wZ(etatLuge.rz);
  const fini = t > pts[pts.length - 1] + RESTE_S;
  // He glides as the sled does, which shows between two steps.
  placeAuTemps(pts, t - etatVue.RETARD, place);
  fantomeMontre(fini ? null : place);
  rang = rangProche(pts, x, z, rang, CE_LOIN_M);
  if (reglages.ENABLE_LIGNE_RECORD) ligneRecord(course ? null : pts, rang);
  else ligneRecord(course ? null : pts, 0, rangAuTemps(pts, t));
  const rayon = Math.min(1, (2 * Math.hypot(place.x, place.z)) / worldMeters);
  if (!course) {
    marque(fini ? Number.NaN : tempsAuRayon(pts, Math.hypot(x, z)) - t, rayon);
    return;
  }
  const i = rang * FANT_STRIDE;
  const loin = Math.hypot(pts[i] - x, pts[i + 1] - z) > CE_LOIN_M;
  marque(loin ? Number.NaN : pts[i + 2] - t, rayon);
}

let ligne: HTMLElement | null = null;
let texte: HTMLElement | null = null;
/** What shows now: tenths of a second, and thousandths of the bar. */
let dixiemes = Number.NaN;
let hauteur = -1;

/**
 * The ghost's place beside the bar of the descent, and `d`, the seconds by which the player is ahead of
 * it; NaN when there is nothing to compare.
 */
function marque(d: number, rayon: number): void {
  if (!reglages.ENABLE_ECART_CHRONO || Number.isNaN(d)) {
    if (Number.isNaN(dixiemes)) return;
    dixiemes = Number.NaN;
    if (ligne) ligne.hidden = true;
    coupChronoReset();
    return;
  }
  coupChrono(d);
  ligne ??= document.getElementById('progGhost');
  texte ??= document.getElementById('progGhostEcart');
  if (!ligne || !texte) return;
  const h = Math.round(rayon * 1000);
  if (h !== hauteur) ligne.style.top = `${h / 10}%`;
  hauteur = h;
  // Just behind is still behind: "+0,0" is red.
  const n = d < 0 ? -0.5 - Math.round(-d * 10) : Math.round(d * 10);
  if (n === dixiemes) return;
  dixiemes = n;
  ligne.hidden = false;
  ligne.classList.toggle('perd', d < 0);
  // Times read as at the finish: a better one has a minus.
  texte.textContent = `${d < 0 ? '+' : '−'}${virgule(Math.abs(d), 1)} s`;
}
