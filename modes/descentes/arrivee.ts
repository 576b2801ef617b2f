// End of a descent: time, record, ghost, medal, save, arrival panel.
import { CRIS, playBrut } from '../../audio/audio-jeu';
import { confettisRecord } from '../../effects/particules/confettis';
import { etatDescente } from '../../etat/etat-descente';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge } from '../../etat/etat-luge';
import { trickFerme } from '../../ride/figures/chaine-tricks';
import { trickRecordNeuf } from '../../ride/figures/score-tricks';
import { POST_NOMS } from '../../terrain/formes/versants';
import { fantEteint, gardeFantome } from '../courses/fantomes';
import { medCle } from '../progres/medailles';
import { medArrivee } from '../progres/medailles-jeu';
import { autoSaveLocal, etatParties, partieSauve, tempsEcrit } from '../progres/parties';
import { records } from '../progres/records';
import { enMs } from '../progres/statistiques';
import { descRange } from './lignes-descente';
import { ouvrePanneauArrivee, type ResultatArrivee } from './panneau-arrivee';

/** The rider has crossed the arrival ring: the sled waits until a choice of the panel moves it. */
export function termineDescente(): void {
  if (etatJeu.arriveeOuverte) return;
  etatParties.gameSaved = false;
  // The panel, the record and the saved game tell one score.
  trickFerme(true);
  const ms = etatDescente.chrono ? enMs(etatLuge.elapsed) : 0;
  etatDescente.totalDescentTime += ms / 1000;
  const { temps, ...resultat } = juge(ms);
  // Written once, with all that this run has changed.
  if (temps) tempsEcrit();
  else autoSaveLocal();
  descRange();
  fantEteint();
  playBrut(CRIS.oui, 0.85);
  etatJeu.arriveeOuverte = true;
  ouvrePanneauArrivee(ms / 1000, etatDescente.totalDescentTime, resultat);
  void partieSauve();
  if (resultat.isRecord || resultat.med?.neuve || trickRecordNeuf()) confettisRecord();
}

/** What a run of `ms` is worth on the current slope; takes its record, ghost and medal. `temps`: the
 * best times or their ghosts have changed. */
function juge(ms: number): ResultatArrivee & { temps: boolean } {
  const versant = etatDescente.versantCible;
  const prevBest = records.d[versant] ?? 0;
  const isRecord = ms > 0 && (!prevBest || ms < prevBest);
  if (isRecord) {
    records.d[versant] = ms;
    records.dd[versant] = Date.now();
  }
  const enCourse = etatDescente.crEnCours >= 0;
  const fantome = ms > 0 && !enCourse && gardeFantome(POST_NOMS[versant], ms, isRecord);
  return {
    temps: isRecord || fantome,
    isRecord,
    prevBest,
    gapMs: ms > 0 && prevBest ? ms - prevBest : 0,
    balade: !etatDescente.chrono,
    med: ms > 0 ? medArrivee(medCle('d', versant), ms) : null,
  };
}
