// The trick score of the descent under way, as the screens at its end tell it.

import { etatLuge } from '../../etat/etat-luge';
import { reglages } from '../../ride/figures/chaine-tricks';
import { trickRecordEgal, trickRecordNeuf } from '../../ride/figures/score-tricks';
import { afficheResultatFigures } from './resultat-figures';

/** Writes the line into an element of the page, or hides it when there is nothing to tell. */
export function afficheFigures(id: string): void {
  afficheResultatFigures(document.getElementById(id), {
    actif: reglages.ENABLE_TRICK_SCORE,
    score: etatLuge.score,
    record: etatLuge.scoreRecord,
    neuf: trickRecordNeuf(),
    egal: trickRecordEgal(),
  });
}
