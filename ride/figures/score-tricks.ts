// Trick score of the descent and record of the game: who reads them, and the counter on the screen.

import { muet } from '../../commun/muet';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge, lugeEcrite } from '../../etat/etat-luge';
import { etatCroix } from '../vol/rotation-verdict';
import { CLE_RECORD, reglages as chaineReglages, etatChaine, trickPopMaj } from './chaine-tricks';
import { slideEnCours } from './glisse-rail';
import { afficheRotationRatee, afficheTrick } from './trick-affichage';
import { chaine } from './tricks';

export const reglages = {
  /** Only the record that stood at the start of the descent can be beaten, and by more than itself. */
  ENABLE_RECORD_FIGURES_STRICT: true,
};

function entier(valeur: unknown): number {
  const n = Number.parseInt(String(valeur), 10);
  return Number.isFinite(n) ? Math.max(0, n) : 0;
}

/** Record that the store held when the page loaded, for games saved without one. */
export const scoreRecordHeritage = ((): number => {
  try {
    return entier(localStorage.getItem(CLE_RECORD));
  } catch (e) {
    muet(e, 'tricks.record.lecture');
    return 0;
  }
})();
lugeEcrite.scoreRecord = lugeEcrite.scoreRecordDebut = scoreRecordHeritage;

/** Makes `valeur` the record of the game: 0 for a new one, the saved one for a resumed one. */
export function scoreRecordCharge(valeur: unknown): void {
  const record = entier(valeur);
  lugeEcrite.scoreRecord = lugeEcrite.scoreRecordDebut = record;
  try {
    if (record > 0) localStorage.setItem(CLE_RECORD, String(record));
    else localStorage.removeItem(CLE_RECORD);
  } catch (e) {
    muet(e, 'tricks.record.ecriture');
  }
}

/** This descent beats the record that stood at its start. */
export function trickRecordNeuf(): boolean {
  const { score, scoreRecord, scoreRecordDebut } = etatLuge;
  if (!chaineReglages.ENABLE_TRICK_SCORE) return false;
  if (!reglages.ENABLE_RECORD_FIGURES_STRICT) return score > 0 && score >= scoreRecord;
  return etatRecordFigures(score, scoreRecordDebut) === 'battu';
}

/** This descent equals the record that stood at its start. */
export function trickRecordEgal(): boolean {
  if (!chaineReglages.ENABLE_TRICK_SCORE || !reglages.ENABLE_RECORD_FIGURES_STRICT) return false;
  return etatRecordFigures(etatLuge.score, etatLuge.scoreRecordDebut) === 'egale';
}

/** Seconds for which a banked chain stays shown. An open one is shown while it lives. */
const POP_ACQUIS_S = 2;

interface Elements {
  compteur: HTMLElement | null;
  score: HTMLElement | null;
  record: HTMLElement | null;
  pop: HTMLElement | null;
  croix: HTMLElement | null;
}
let el: Elements | undefined;
let _tpT = 0;
/** What shows now, so that the page is written only when a figure changes. */
const vu = { montre: false, score: Number.NaN, record: Number.NaN };

function elements(): Elements {
  const $ = (id: string): HTMLElement | null => document.getElementById(id);
  el ??= {
    compteur: $('trickHud'),
    score: $('trickScore'),
    record: $('trickBest'),
    pop: $('trickPop'),
    croix: $('trickRate'),
  };
  return el;
}

/** Once an image, after the simulation steps; in a pause too. */
export function trickHudMaj(dt: number): void {
  const { compteur } = elements();
  const joue = etatJeu.playing;
  croixMaj(dt, joue);
  if (joue && !etatJeu.paused) slideAffiche();
  popMaj(dt, joue);
  const montre = joue && chaineReglages.ENABLE_TRICK_SCORE;
  if (compteur && montre !== vu.montre) {
    vu.montre = montre;
    compteur.hidden = !montre;
  }
  if (montre) chiffres();
}

/** Time left of what is shown; nothing outlives the ride. */
function reste(t: number, dt: number, joue: boolean, montre: HTMLElement | null): number {
  if (t <= 0) return 0;
  const suite = joue ? Math.max(0, t - dt) : 0;
  if (suite === 0) montre?.classList.remove('on');
  return suite;
}

function croixMaj(dt: number, joue: boolean): void {
  const { croix } = elements();
  if (etatCroix.ratee) afficheRotationRatee(croix);
  else etatCroix.croixT = reste(etatCroix.croixT, dt, joue, croix);
  etatCroix.ratee = false;
}

function popMaj(dt: number, joue: boolean): void {
  const { pop } = elements();
  const { aMontrer } = etatChaine;
  etatChaine.aMontrer = null;
  if (!aMontrer || !joue) {
    const perdue = _tpT === Number.POSITIVE_INFINITY && !etatChaine.combo.length;
    _tpT = reste(_tpT, dt, joue && (!perdue || !!slideEnCours()), pop);
    return;
  }
  afficheTrick(pop, aMontrer.r, aMontrer.fini);
  _tpT = aMontrer.fini ? POP_ACQUIS_S : Number.POSITIVE_INFINITY;
}

/** A slide under way shows what it would add to the chain. */
function slideAffiche(): void {
  const slide = slideEnCours();
  if (!slide) return;
  const { combo, comboSw } = etatChaine;
  trickPopMaj(chaine([...combo, slide], { switch: comboSw }), false);
}

function chiffres(): void {
  const cases = elements();
  const { score, scoreRecord } = etatLuge;
  const meilleur = Math.max(scoreRecord, score);
  if (score !== vu.score) {
    vu.score = score;
    if (cases.score) cases.score.textContent = String(score);
  }
  if (meilleur === vu.record) return;
  vu.record = meilleur;
  if (cases.record) cases.record.textContent = meilleur > 0 ? `record ${meilleur}` : '';
}

type EtatRecordFigures = 'aucun' | 'battu' | 'egale' | 'ancien';

/** How a descent's score stands against the record at its start. */
function etatRecordFigures(score: number, reference: number): EtatRecordFigures {
  if (!(score > 0)) return 'aucun';
  if (score === reference) return 'egale';
  return score > reference ? 'battu' : 'ancien';
}
