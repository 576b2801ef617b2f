// Places to travel to, races then slopes, and the travel itself. Plan, arrival panel and
// messages name them alike.
import { enCarte } from '../../commun/coordonnees';
import { etatDescente } from '../../etat/etat-descente';
import { POST_NOMS } from '../../terrain/formes/versants';
import { formateTemps, nomCourse } from '../courses/course';
import { crQuitte } from '../courses/course-etat';
import { ICN_COURSE, ICN_DOWNHILL } from '../courses/icones';
import { type Medaille, medCle } from '../progres/medailles';
import { medGagnees } from '../progres/medailles-jeu';
import { records } from '../progres/records';
import { formatTemps } from '../progres/statistiques';
import { coursePart } from './depart-commun';
import { refaireEncre } from './encre';
import { resetDescenteVoulue } from './relance';

export interface Destination {
  fam: 'course' | 'sommet';
  /** Index of the race or of the slope. */
  i: number;
  nom: string;
  u: number;
  v: number;
  detail: string;
  /** Best time as text, empty without one. */
  rec: string;
}

/** Every race, then the four slopes, from the live tables. */
export function carteCoursesListe(): Destination[] {
  const courses = etatDescente.COURSES.map((c, i): Destination => {
    const nom = nomCourse(c, i);
    return {
      fam: 'course',
      i,
      nom,
      u: enCarte(c.depart[0]),
      v: enCarte(c.depart[1]),
      detail: c.longueur ? `${c.longueur} m` : '',
      rec: records.c[nom] ? formateTemps(records.c[nom]) : '',
    };
  });
  const versants = POST_NOMS.map((nom, i): Destination => {
    const rec = records.d[i] ? formatTemps(records.d[i]) : '';
    return { fam: 'sommet', i, nom, u: 0.5, v: 0.5, detail: 'du sommet au front de neige', rec };
  });
  return [...courses, ...versants];
}

/** Address of the destination's icon. */
export function voyIcone(e: Destination): string {
  return e.fam === 'course' ? ICN_COURSE : ICN_DOWNHILL;
}

/** Medal held for the destination. */
export function medDeVoyage(e: Destination): Medaille | undefined {
  return medGagnees[e.fam === 'course' ? medCle('c', e.nom) : medCle('d', e.i)];
}

/**
 * Takes the rider there behind the ink, before the start and with its time armed. `apres` is
 * called at full ink, whatever happened. The game's total time stays.
 */
export function voyageVers(e: Destination, apres?: () => void): void {
  refaireEncre(() => {
    try {
      crQuitte();
      if (e.fam === 'sommet') {
        resetDescenteVoulue(e.i, true);
        return;
      }
      coursePart(e.i);
    } finally {
      apres?.();
    }
  });
}
