// Every way to start again: full reset, quick retry, return from the arrival panel.

import { muet } from '../../commun/muet';
import { etatDescente } from '../../etat/etat-descente';
import { etatJeu } from '../../etat/etat-jeu';
import { trickRepart } from '../../ride/figures/chaine-tricks';
import { gapRaz } from '../../ride/figures/gap-jeu';
import { lugeArrete } from '../../ride/glisse/remise-luge';
import { sautHudMaj } from '../../ride/vol/journal-sauts';
import { crQuitte } from '../courses/course-etat';
import { recommencerCourse } from '../courses/course-jeu';
import { applyResume, etatParties } from '../progres/parties';
import { poseDevantArche } from './depart-commun';
import { decorRearme, demarrePartie, poseAuSommet, retourSommet } from './descente';
import { inkToSummit, refaireEncre } from './encre';

/** A return whose wipe never reaches full ink is made after this time all the same. */
const RETOUR_MAX_MS = 2500;

/** Puts every live value of a run back and the rider at the summit, on slope `cible` if given. */
export function resetRun(cible?: number): void {
  const reprise = etatParties.pendingResume;
  etatParties.pendingResume = null;
  sautHudMaj();
  trickRepart();
  gapRaz();
  decorRearme();
  crQuitte();
  demarrePartie(reprise ? (reprise.versant ?? 0) : cible);
  if (reprise) applyResume(reprise);
  poseAuSommet();
}

/** The descent is timed, so a retry starts before an arch and not at the summit. */
function partDUneLigne(): boolean {
  return etatDescente.chrono || etatDescente.crEnCours >= 0;
}

/**
 * The one place where a descent is ridden again, on slope `cible` or on the next of the draw:
 * before its arch with the time armed, or at the summit. The game's total time stays.
 */
export function resetDescenteVoulue(cible: number | undefined, devantArche: boolean): void {
  const total = etatDescente.totalDescentTime;
  resetRun(cible);
  etatDescente.totalDescentTime = total;
  if (!devantArche) return;
  etatDescente.chrArme = true;
  poseDevantArche(etatDescente.versantCible);
}

/** Quick retry (R, B): the race under way, or else the next descent. */
export function instantRestart(): void {
  if (!etatJeu.playing || etatJeu.editMode || etatJeu.paused || etatJeu.savesOpen) return;
  const panneau = document.getElementById('arrivalPanel');
  if (panneau) panneau.style.display = 'none';
  etatJeu.arriveeOuverte = false;
  // Asked now: by the time the ink has covered the screen, another retry may have reset it.
  const devantArche = partDUneLigne();
  refaireEncre(() => {
    if (!recommencerCourse()) resetDescenteVoulue(undefined, devantArche);
  });
}

/** Leaves the arrival panel for the summit, on `piste` or on the next slope of the draw. */
export function retourDepuisArrivee(piste?: number): void {
  const panneau = document.getElementById('arrivalPanel');
  if (panneau) panneau.style.display = 'none';
  lugeArrete();
  let fait = false;
  const retour = () => {
    if (fait) return;
    fait = true;
    try {
      retourSommet(piste);
    } catch (e) {
      muet(e, 'arrivee:retour');
      poseAuSommet();
    } finally {
      // Not before: on the ring, the arrival would open its panel again.
      etatJeu.arriveeOuverte = false;
    }
    etatDescente.chrArme = etatDescente.pdEtaitChrono;
  };
  inkToSummit(retour);
  setTimeout(retour, RETOUR_MAX_MS);
}

/** "Retour au sommet" of the arrival panel, whatever is selected there. */
export function retourAleatoireDepuisArrivee(): void {
  retourDepuisArrivee();
}
