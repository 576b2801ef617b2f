// One window for three uses: the question before a race, the one before a timed descent, and the end
// of a race. The game waits behind it.

import { type Ecran, joueTouche, type Touches } from '../../commandes/devant';
import { applyPadGlyphs } from '../../commandes/pad-glyphes';
import { keys } from '../../commandes/touches';
import { element, image } from '../../commun/elements';
import { crMsgCache } from '../../commun/message';
import { muet } from '../../commun/muet';
import { etatDescente } from '../../etat/etat-descente';
import { etatJeu } from '../../etat/etat-jeu';
import { pausePose } from '../../etat/pause-etat';
import { POST_NOMS } from '../../terrain/formes/versants';
import { npcMakeBubble, npcShow } from '../descentes/bulles';
import { coursePart, poseDevantArche } from '../descentes/depart-commun';
import { afficheFigures } from '../progres/figures-descente';
import { MED_ICONE, MED_NOM, MEDAILLES, type ResultatMedaille } from '../progres/medailles';
import { medTemps } from '../progres/medailles-jeu';
import { records } from '../progres/records';
import { formatTemps } from '../progres/statistiques';
import { autresCourses, formateTemps, nomCourse } from './course';
import { crQuitte } from './course-etat';
import { ICN_AIDE, TROPHEE_ICON } from './icones';

/** Time for which a refused race isn't asked about again. */
const CR_REFUS_MS = 45_000;

/** Who asks: always the same person at the same gate. */
const QUI = ['mavine', 'rudo', 'pellan', 'oskel'];

/** A piece of a text: words, a small picture among them, or a new line. */
export type Morceau = string | { ico: string } | { br: true };

type Mode = 'depart' | 'fin' | 'descente';

let _raMode: Mode = 'fin';
/** Race that the window is about. */
let _raCourse = -1;
/** Row of the selection (0: the answers, 1: other races), and its place in each: 0 says no, 1 yes. */
let _raRow = 0;
let _raSel = 1;
let _raCol = 0;

/** When each race was refused, by its index. */
export const crRefus = new Map<number, number>();

/** The player has said no to this race a moment ago. */
export function courseRefusee(i: number): boolean {
  const quand = crRefus.get(i);
  return quand !== undefined && performance.now() - quand < CR_REFUS_MS;
}

const $ = (id: string): HTMLElement | null => document.getElementById(id);

function liste(selecteur: string): HTMLElement[] {
  return [...document.querySelectorAll<HTMLElement>(`#raceAgain ${selecteur}`)];
}
const reponses = (): HTMLElement[] => liste('.qcbtn');
const autres = (): HTMLElement[] => liste('.raAutre');

/** Fills an area of the window, or hides it when there is nothing to put in. */
function remplit(id: string, ...contenu: (Node | string)[]): void {
  const el = $(id);
  if (!el) return;
  el.replaceChildren(...contenu);
  el.hidden = contenu.length === 0;
}

interface Fenetre {
  titre: string;
  texte: Morceau[];
  /** Answers: no, then yes. */
  choix: [non: string, oui: string];
  /** Who asks what. */
  question?: [qui: string, texte: string];
  aide?: string;
  /** Time of the race, in ms. */
  ms?: number;
}

/** Every area is written anew: nothing may be left of the last use. */
function ouvre(mode: Mode, course: number, f: Fenetre): void {
  _raMode = mode;
  _raCourse = course;
  _raRow = _raCol = 0;
  _raSel = 1;
  etatJeu.raOpen = true;
  pausePose(true);
  // What was said of the ride would lie over the question.
  crMsgCache();
  remplit('raTitre', f.titre);
  remplit(
    'raChrono',
    ...(f.ms === undefined ? [] : ['Ton temps', element('strong', '', formateTemps(f.ms))]),
  );
  remplit('raTemps', ...f.texte.map(noeud));
  remplit('raAide', ...(f.aide ? [image(ICN_AIDE), f.aide] : []));
  parle(f.question);
  remplit('raAutres', ...(mode === 'fin' ? boutonsAutres(course) : []));
  afficheFigures('raFigures');
  const figures = $('raFigures');
  if (figures) figures.hidden = mode !== 'fin';
  reponses().forEach((b, i) => {
    b.textContent = f.choix[i];
  });
  renderRaceAgain();
  applyPadGlyphs();
}

/** Without its bubbles the window still asks. */
function parle(question?: [qui: string, texte: string]): void {
  try {
    const bulles = question ? [npcMakeBubble(...question), npcMakeBubble('tobrik', '…', true)] : [];
    remplit('raVign', ...bulles);
    bulles.forEach(npcShow);
  } catch (e) {
    muet(e, 'dialogue');
  }
}

function noeud(m: Morceau): Node | string {
  if (typeof m === 'string') return m;
  return 'ico' in m ? image(m.ico) : element('br');
}

function boutonsAutres(i: number): HTMLElement[] {
  const boutons = autresCourses(etatDescente.COURSES, i, records.c).map((c) => {
    const bouton = element('button', 'raAutre', c.nom);
    if (c.record) bouton.append(' ', element('small', '', formateTemps(c.record)));
    bouton.dataset.course = String(c.index);
    bouton.onclick = () => pars(c.index);
    return bouton;
  });
  return boutons.length ? [element('div', '', '…ou pars sur une autre course'), ...boutons] : [];
}

/** Asks whether race `i` is to be ridden: its start has been crossed. */
export function openRaceStart(i: number): void {
  const course = etatDescente.COURSES[i];
  if (!course) return;
  const nom = nomCourse(course, i);
  const record = records.c[nom];
  ouvre('depart', i, {
    titre: nom,
    texte: [record ? `à battre : ${formateTemps(record)}` : 'aucun temps encore'],
    aide: 'Descendre dans la vallée le plus vite possible.',
    question: [QUI[i % QUI.length], `On se la fait, la course « ${nom} » ?`],
    choix: ['Non, je continue', 'Oui, on y va'],
  });
}

/** Asks whether the current slope is to be timed. */
export function openDescenteStart(): void {
  const versant = etatDescente.versantCible;
  const record = records.d[versant];
  ouvre('descente', -1, {
    titre: POST_NOMS[versant],
    texte: [record ? `ton record : ${formatTemps(record)}` : 'aucun temps encore'],
    question: [QUI[versant % QUI.length], 'Prêt à descendre le plus vite possible ?'],
    choix: ['Une autre fois', 'Yes'],
  });
}

/** Shows what race `i` was worth, and where to go next. */
export function openRaceAgain(i: number, texte: Morceau[], ms: number): void {
  ouvre('fin', i, {
    titre: etatDescente.COURSES[i]?.nom || 'Course terminée',
    texte,
    ms,
    choix: ['Non', 'Oui, on la refait'],
  });
}

/** What a time is worth against the record before it (0 for none), and the medals to win. */
export function crFinTexte(
  ms: number,
  ancien: number,
  { k, neuve, seuils }: ResultatMedaille,
): Morceau[] {
  const texte: Morceau[] = [];
  if (k) texte.push({ ico: MED_ICONE[k] }, `${MED_NOM[k].toUpperCase()}${neuve ? ' !' : ''}  ·  `);
  if (!ancien) texte.push({ ico: TROPHEE_ICON }, 'premier temps !');
  else if (ms < ancien) {
    texte.push({ ico: TROPHEE_ICON }, `RECORD ! −${formateTemps(ancien - ms)}`);
  } else texte.push(`record : ${formateTemps(ancien)}  (+${formateTemps(ms - ancien)})`);
  if (!seuils) return texte;
  texte.push({ br: true });
  for (const m of MEDAILLES) {
    texte.push({ ico: MED_ICONE[m] }, `${medTemps(seuils[m])}${m === 'bronze' ? '' : '   '}`);
  }
  return texte;
}

export function renderRaceAgain(): void {
  const fenetre = $('raceAgain');
  if (fenetre) fenetre.style.display = etatJeu.raOpen ? 'flex' : 'none';
  [reponses(), autres()].forEach((boutons, rang) => {
    boutons.forEach((b, i) => {
      const choisi = rang === _raRow && i === (rang ? _raCol : _raSel);
      b.classList.toggle('sel', choisi);
      if (choisi) b.scrollIntoView({ block: 'nearest' });
    });
  });
}

/** Closes without an answer. At an arch that counts as a no, or it would ask again at once. */
export function closeRaceAgain(): void {
  if (_raMode === 'descente') etatDescente.chrRefus = true;
  etatJeu.raOpen = false;
  pausePose(false);
  renderRaceAgain();
}

/** To the start of race `i`, at rest. */
function pars(i: number): void {
  closeRaceAgain();
  coursePart(i);
}

/** Answers with the selected button. A yes starts from rest before the line. */
export function raceAgainActivate(): void {
  const autre = _raRow === 1 ? autres()[_raCol] : undefined;
  if (autre) {
    pars(Number(autre.dataset.course));
    return;
  }
  const oui = _raSel === 1;
  if (_raMode !== 'descente') {
    if (oui) pars(_raCourse);
    else {
      if (_raMode === 'depart') crRefus.set(_raCourse, performance.now());
      closeRaceAgain();
    }
    return;
  }
  closeRaceAgain();
  if (!oui) return;
  crQuitte();
  etatDescente.chrArme = true;
  etatDescente.chrRefus = false;
  poseDevantArche(etatDescente.versantCible);
}

/** Moves the selection by -1, 0 or 1 across and down. */
export function raMove(dx: number, dy: number): void {
  const n = autres().length;
  if (dy !== 0 && n > 0) _raRow = 1 - _raRow;
  if (dx !== 0 && _raRow === 0) _raSel = 1 - _raSel;
  else if (dx !== 0) _raCol = (_raCol + dx + n) % n;
  renderRaceAgain();
}

const TOUCHES: Touches = {
  ArrowLeft: () => raMove(-1, 0),
  ArrowRight: () => raMove(1, 0),
  ArrowUp: () => raMove(0, -1),
  ArrowDown: () => raMove(0, 1),
  Enter: raceAgainActivate,
  Escape: closeRaceAgain,
};

export const ecranQuestion: Ecran = {
  installe() {
    reponses().forEach((bouton, i) => {
      bouton.addEventListener('click', () => {
        _raRow = 0;
        _raSel = i;
        raceAgainActivate();
      });
    });
  },
  ouvert: () => etatJeu.raOpen,
  // An arrow held since the ride steers the sled; it chooses nothing here.
  touche: (e) => joueTouche(TOUCHES, e, !keys[e.code]),
  manette(appuis) {
    const dx = appuis.dx();
    const dy = appuis.dy();
    if (dx || dy) raMove(dx, dy);
    if (appuis.presse('a')) raceAgainActivate();
    else if (appuis.presse('b')) closeRaceAgain();
  },
};
