// Races: a start gate asks, the armed one starts the clock, the finish says what the run was worth.
import { element, image } from '../../commun/elements';
import { crMsg, crMsgCache } from '../../commun/message';
import { confettisRecord } from '../../effects/particules/confettis';
import { etatDescente, type Porte } from '../../etat/etat-descente';
import { etatJeu } from '../../etat/etat-jeu';
import { trickFerme } from '../../ride/figures/chaine-tricks';
import { coursePart } from '../descentes/depart-commun';
import { descRange } from '../descentes/lignes-descente';
import { medCle } from '../progres/medailles';
import { medArrivee } from '../progres/medailles-jeu';
import { autoSaveLocal, etatParties, partieSauve, tempsEcrit } from '../progres/parties';
import { records } from '../progres/records';
import { formateTemps, franchie, nomCourse, passage, porteCourse } from './course';
import {
  courseChronoZero,
  coursePenalise,
  crMsCourse,
  horsTraceMaj,
  horsTraceRaz,
} from './course-chrono';
import { courseEngagee } from './course-etat';
import { crFaiteNote } from './courses-faites';
import { courseRefusee, crFinTexte, openRaceAgain, openRaceStart } from './dialogue-course';
import { fantEteint, gardeFantome, traceAjoute, traceVide } from './fantomes';
import { CR_ICN_START, ICN_COURSE } from './icones';
import { SLALOM_PENALITE_MS } from './slalom-courses';
import { slalomArrete, slalomAvance, slalomDemarre, slalomTermine } from './slalom-jeu';

/** Metres from the middle of a finish up to which its line ends the race, beside the flags too. */
const ARRIVEE_M = 40;

/** The rider in the last step; `crPrev` is this, or null after a jump, which crosses nothing. */
const avant = { x: 0, z: 0 };
const porte = {} as Porte;

/** Each simulation step; the sled is at x, z in metres. */
export function crMaj(x: number, z: number): void {
  const e = etatDescente;
  // On the ring the sled waits for a choice of the arrival panel; all of them leave the race.
  if (e.COURSES.length === 0 || etatJeu.arriveeOuverte) return;
  if (e.crEnCours >= 0) horsTraceMaj(e.crEnCours, x, z);
  if (e.crPrev) franchit(e.crPrev.x, e.crPrev.z, x, z);
  if (e.crEnCours >= 0) traceAjoute(x, z, crMsCourse() / 1000);
  avant.x = x;
  avant.z = z;
  e.crPrev = avant;
}

function franchit(ax: number, az: number, bx: number, bz: number): void {
  const e = etatDescente;
  if (e.crEnCours >= 0) {
    slalomAvance(ax, az, bx, bz);
    porteCourse(e.COURSES[e.crEnCours], 'arrivee', porte);
    const lateral = passage(porte, ax, az, bx, bz);
    if (lateral <= ARRIVEE_M) termineCourse(e.crEnCours, lateral > porte.largeur / 2);
    return;
  }
  for (let i = 0; i < e.COURSES.length; i++) {
    if (!franchie(porteCourse(e.COURSES[i], 'depart', porte), ax, az, bx, bz)) continue;
    if (i === e.crArme) demarreCourse(i);
    else if (!etatJeu.raOpen && !courseRefusee(i)) openRaceStart(i);
    return;
  }
}

function demarreCourse(i: number): void {
  const course = etatDescente.COURSES[i];
  const nom = nomCourse(course, i);
  etatDescente.crArme = -1;
  etatDescente.crEnCours = i;
  courseChronoZero();
  slalomDemarre(i);
  traceVide();
  const record = records.c[nom];
  const detail = [
    course.longueur ? `${course.longueur} m` : '',
    record ? `à battre : ${formateTemps(record)}` : '',
  ];
  crMsg(`${nom}\n${detail.filter(Boolean).join(' · ')}`, 2500, ICN_COURSE);
}

/** The finish counts as one more gate: `aCote`, beside its flags, it costs the same. */
function termineCourse(i: number, aCote: boolean): void {
  // The window, the record and the saved game tell one score.
  trickFerme(true);
  const slalom = slalomTermine();
  if (aCote) coursePenalise(SLALOM_PENALITE_MS);
  const ms = Math.round(crMsCourse());
  const nom = nomCourse(etatDescente.COURSES[i], i);
  const ancien = records.c[nom] ?? 0;
  const record = !ancien || ms < ancien;
  etatParties.gameSaved = false;
  if (record) records.c[nom] = ms;
  const fantome = gardeFantome(nom, ms, record);
  const medaille = medArrivee(medCle('c', nom), ms);
  // Written once, with all that this run has changed.
  if (record || fantome) tempsEcrit();
  else autoSaveLocal();
  descRange();

  etatDescente.crEnCours = -1;
  fantEteint();
  horsTraceRaz();
  crMsgCache();
  slalomArrete();
  crFaiteNote({ nom, ms, medaille: medaille.k, record });
  const texte = crFinTexte(ms, ancien, medaille);
  if (slalom) texte.push({ br: true }, slalom);
  if (aCote) {
    texte.push({ br: true }, `ARRIVÉE À CÔTÉ DES DRAPEAUX (+${SLALOM_PENALITE_MS / 1000} s)`);
  }
  openRaceAgain(i, texte, ms);
  if (record || medaille.neuve) confettisRecord();
  void partieSauve();
}

/** Puts the engaged race back at its start; false without one. */
export function recommencerCourse(): boolean {
  const i = courseEngagee();
  if (i < 0) return false;
  coursePart(i);
  return true;
}

let _crNomEl: HTMLElement | null = null;
/** Race whose name shows at the top left. */
let nommee = -1;

/** Once per image: name of the race under way. */
export function crNomMaj(): void {
  const i = etatDescente.crEnCours;
  if (i === nommee) return;
  nommee = i;
  _crNomEl ??= document.body.appendChild(element('div', 'crNom'));
  _crNomEl.replaceChildren(
    ...(i < 0 ? [] : [image(CR_ICN_START), nomCourse(etatDescente.COURSES[i], i)]),
  );
}
