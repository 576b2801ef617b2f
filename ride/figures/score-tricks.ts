// Trick score of the descent and record of the game: who reads them, and the counter on the screen.
import { etatJeu } from '../../commun/etat-jeu';
import { muet } from '../../commun/muet';
import { etatRecordFigures } from '../../modes/progres/resultat-figures';
import { etatLuge, lugeEcrite } from '../glisse/etat-luge';
import { croixMaj } from '../vol/rotation-verdict';
import {
  _trickPopMaj,
  CLE_RECORD,
  reglages as chaineReglages,
  etatChaine,
  popMaj,
} from './chaine-tricks';
import { slideEnCours } from './glisse-rail';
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
export const _scoreRecordHeritage = ((): number => {
  try {
    return entier(localStorage.getItem(CLE_RECORD));
  } catch (e) {
    muet(e, 'tricks.record.lecture');
    return 0;
  }
})();
lugeEcrite._scoreRecord = lugeEcrite._scoreRecordDebut = _scoreRecordHeritage;

/** Makes `valeur` the record of the game: 0 for a new one, the saved one for a resumed one. */
export function _scoreRecordCharge(valeur: unknown): void {
  const record = entier(valeur);
  lugeEcrite._scoreRecord = lugeEcrite._scoreRecordDebut = record;
  try {
    if (record > 0) localStorage.setItem(CLE_RECORD, String(record));
    else localStorage.removeItem(CLE_RECORD);
  } catch (e) {
    muet(e, 'tricks.record.ecriture');
  }
}

/** This descent beats the record that stood at its start. */
export function _trickRecordNeuf(): boolean {
  const { _score, _scoreRecord, _scoreRecordDebut } = etatLuge;
  if (!chaineReglages.ENABLE_TRICK_SCORE) return false;
  if (!reglages.ENABLE_RECORD_FIGURES_STRICT) return _score > 0 && _score >= _scoreRecord;
  return etatRecordFigures(_score, _scoreRecordDebut) === 'battu';
}

/** This descent equals the record that stood at its start. */
export function _trickRecordEgal(): boolean {
  if (!chaineReglages.ENABLE_TRICK_SCORE || !reglages.ENABLE_RECORD_FIGURES_STRICT) return false;
  return etatRecordFigures(etatLuge._score, etatLuge._scoreRecordDebut) === 'egale';
}

let compteur: HTMLElement | null | undefined;
let score: HTMLElement | null = null;
let record: HTMLElement | null = null;
/** What shows now, so that the page is written only when a figure changes. */
const vu = { montre: false, score: Number.NaN, record: Number.NaN };

/** Once an image, after the simulation steps; in a pause too. */
export function _trickHudMaj(dt: number): void {
  const joue = etatJeu.playing;
  croixMaj(dt, joue);
  popMaj(dt, joue);
  if (compteur === undefined) {
    compteur = document.getElementById('trickHud');
    score = document.getElementById('trickScore');
    record = document.getElementById('trickBest');
  }
  if (!compteur) return;
  const montre = joue && chaineReglages.ENABLE_TRICK_SCORE;
  if (montre !== vu.montre) {
    vu.montre = montre;
    compteur.hidden = !montre;
  }
  if (!montre) return;
  if (!etatJeu.paused) slideAffiche();
  chiffres();
}

/** A slide under way shows what it would add to the chain. */
function slideAffiche(): void {
  const slide = slideEnCours();
  if (!slide) return;
  const { _combo, _comboSw } = etatChaine;
  _trickPopMaj(chaine([..._combo, slide], { switch: _comboSw }), false);
}

function chiffres(): void {
  const { _score, _scoreRecord } = etatLuge;
  const meilleur = Math.max(_scoreRecord, _score);
  if (_score !== vu.score) {
    vu.score = _score;
    if (score) score.textContent = String(_score);
  }
  if (meilleur === vu.record) return;
  vu.record = meilleur;
  if (record) record.textContent = meilleur > 0 ? `record ${meilleur}` : '';
}
