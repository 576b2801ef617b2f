// Record of the trick score. Nothing scores yet, but the record of a saved game is kept.
import { muet } from '../../commun/muet';
import { etatLuge, lugeEcrite } from '../glisse/etat-luge';

const CLE = 'crivane.tricksBest';

function entier(valeur: unknown): number {
  const n = Number.parseInt(String(valeur), 10);
  return Number.isFinite(n) ? Math.max(0, n) : 0;
}

/** Record that the store held when the page loaded, for games saved without one. */
export const _scoreRecordHeritage = ((): number => {
  try {
    return entier(localStorage.getItem(CLE));
  } catch (e) {
    muet(e, 'tricks.record.lecture');
    return 0;
  }
})();
lugeEcrite._scoreRecord = _scoreRecordHeritage;

/** Makes `valeur` the record of the game: 0 for a new one, the saved one for a resumed one. */
export function _scoreRecordCharge(valeur: unknown): void {
  lugeEcrite._scoreRecord = entier(valeur);
  try {
    if (etatLuge._scoreRecord > 0) localStorage.setItem(CLE, String(etatLuge._scoreRecord));
    else localStorage.removeItem(CLE);
  } catch (e) {
    muet(e, 'tricks.record.ecriture');
  }
}

/** This descent beats the record that stood at its start. Neutral: nothing scores. */
export function _trickRecordNeuf(): boolean {
  return false;
}

/** This descent equals the record that stood at its start. Neutral: nothing scores. */
export function _trickRecordEgal(): boolean {
  return false;
}
