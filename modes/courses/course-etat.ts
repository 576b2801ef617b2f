// Which race the rider is engaged in, and how every race is left.
import { drapeaux } from '../../commun/drapeaux';
import { crMsgCache } from '../../commun/message';
import { etatDescente } from '../../etat/etat-descente';
import { horsTraceRaz } from './course-chrono';
import { fantEteint } from './fantomes';
import { slalomArrete } from './slalom-jeu';

/** Index of the race under way, or else of the one whose start waits for the rider; -1 without one. */
export function courseEngagee(): number {
  if (drapeaux.MODE_BALADE) return -1;
  const { crEnCours, crArme } = etatDescente;
  return crEnCours >= 0 ? crEnCours : crArme;
}

/** Ends the race under way, if any, without a result. One that is armed stays so. */
export function courseAbandonne(): void {
  etatDescente.crEnCours = -1;
  horsTraceRaz();
  fantEteint();
  slalomArrete(true);
}

/** Leaves any race, under way or armed. What the message box says of a timed run goes too. */
export function crQuitte(): void {
  // On a first start the box may say that the rider failed to load.
  if (etatDescente.chrono || courseEngagee() >= 0) crMsgCache();
  etatDescente.crArme = -1;
  courseAbandonne();
}
