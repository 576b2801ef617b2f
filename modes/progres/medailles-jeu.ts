// Medals held in the game in progress. They follow from its best times, so a change of the
// limits changes them at the next load.
import { virgule } from '../../commun/calcul';
import { element, image } from '../../commun/elements';
import { muet } from '../../commun/muet';
import {
  type Carnet,
  carnetDesRecords,
  MED_ICONE,
  MED_NOM,
  MED_RANG,
  MEDAILLES,
  type Medaille,
  medaille,
  medCle,
  medMieux,
  medRef,
  medSeuils,
  type ResultatMedaille,
} from './medailles';
import { records } from './records';
import { ecrisJson } from './stockage';
import type { TempsSlot } from './temps';

const CLE = 'crivane.medailles';

const LIBELLES: Record<Medaille, string> = {
  or: 'Médaille d’or',
  argent: 'Médaille d’argent',
  bronze: 'Médaille de bronze',
};

export const medGagnees: Carnet = medDesRecords();

/** Medals that best times are worth: those of the game in progress, unless others are given. */
export function medDesRecords({ d, c }: Pick<TempsSlot, 'd' | 'c'> = records): Carnet {
  const temps: Record<string, number> = {};
  for (const [i, ms] of Object.entries(d)) temps[medCle('d', i)] = ms;
  for (const [nom, ms] of Object.entries(c)) temps[medCle('c', nom)] = ms;
  return carnetDesRecords(temps);
}

/** Takes the medals of the records that have just been loaded. */
export function medCharge(): void {
  for (const cle of Object.keys(medGagnees)) delete medGagnees[cle];
  Object.assign(medGagnees, medDesRecords());
  if (Object.keys(medGagnees).length > 0) {
    ecrisJson(CLE, medGagnees);
    return;
  }
  try {
    localStorage.removeItem(CLE);
  } catch (e) {
    muet(e, 'medailles:retrait');
  }
}

/** What a run is worth. Nothing is kept. */
export function medLecture(cle: string, ms: number): ResultatMedaille {
  const ref = medRef(cle);
  const k = medaille(ms, ref);
  return { k, neuve: medMieux(k, medGagnees[cle]), seuils: medSeuils(ref) };
}

/** Gives a finished run its medal, and keeps it when it beats the one held. */
export function medArrivee(cle: string, ms: number): ResultatMedaille {
  const resultat = medLecture(cle, ms);
  const { k, neuve } = resultat;
  if (k && neuve) {
    medGagnees[cle] = k;
    ecrisJson(CLE, medGagnees);
  }
  return resultat;
}

/** Text of a limit: "44 s", "9,5 s". */
export function medTemps(ms: number): string {
  const s = Math.max(0, ms) / 1000;
  return `${s < 10 ? virgule(s, 1) : Math.round(s)} s`;
}

/** Badge of the medal won, above the three times to make; nothing without a reference. */
export function medBloc({ k, neuve, seuils }: ResultatMedaille): HTMLElement[] {
  if (!seuils) return [];
  const bandeau = k
    ? element('div', `medBandeau ${k}`, image(MED_ICONE[k]), element('span', '', LIBELLES[k]))
    : element('div', 'medBandeau aucune', image(MED_ICONE.bronze), 'Pas encore de médaille');
  if (neuve) bandeau.append(element('b', 'neuve', 'NOUVELLE\u00a0!'));
  const rang = k ? MED_RANG[k] : 0;
  const paliers = MEDAILLES.map((m) =>
    element(
      'span',
      MED_RANG[m] <= rang ? 'obtenu' : '',
      image(MED_ICONE[m], MED_NOM[m]),
      element('b', '', medTemps(seuils[m])),
    ),
  );
  return [bandeau, element('div', 'medBareme', ...paliers)];
}
