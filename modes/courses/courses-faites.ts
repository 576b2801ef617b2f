// Races finished since the summit: the arrival panel lists them.
import { element, image } from '../../commun/elements';
import { MED_ICONE, MED_NOM, type Medaille } from '../progres/medailles';
import { formateTemps } from './course';

interface CourseFaite {
  nom: string;
  ms: number;
  medaille: Medaille | null;
  record: boolean;
}

/** By name: of a race ridden twice the last run counts. */
const _crFaites = new Map<string, CourseFaite>();

export function crFaiteNote(faite: CourseFaite): void {
  _crFaites.set(faite.nom, faite);
}

export function coursesFaitesVide(): void {
  _crFaites.clear();
}

/** A line for each race. */
export function coursesFaitesLignes(): HTMLElement[] {
  return [..._crFaites.values()].map(({ nom, ms, medaille, record }) => {
    const ligne = element('div', 'pdCourse', nom, element('strong', '', formateTemps(ms)));
    if (medaille) ligne.append(image(MED_ICONE[medaille], MED_NOM[medaille]));
    if (record) ligne.append(element('b', '', 'RECORD !'));
    return ligne;
  });
}
