// Arrival panel: what the descent was worth, and where to go next.
import { CRIS, playBrut } from '../../audio/audio-jeu';
import { type Ecran, joueTouche, type Touches } from '../../commandes/devant';
import { applyPadGlyphs } from '../../commandes/pad-glyphes';
import { choixVoisin } from '../../commandes/voisin';
import { element, image } from '../../commun/elements';
import { crMsgCache } from '../../commun/message';
import { etatDescente } from '../../etat/etat-descente';
import { etatJeu } from '../../etat/etat-jeu';
import { lugeArrete } from '../../ride/glisse/remise-luge';
import { POST_NOMS } from '../../terrain/formes/versants';
import { coursesFaitesLignes } from '../courses/courses-faites';
import { afficheFigures } from '../progres/figures-descente';
import { chasseResume } from '../progres/hud-etoiles';
import { MED_ICONE, MED_NOM, type ResultatMedaille } from '../progres/medailles';
import { medBloc } from '../progres/medailles-jeu';
import { records } from '../progres/records';
import { chronoHUD, formatDuree, formatEcart, formatTemps } from '../progres/statistiques';
import { retourSommet, versantDescendu } from './descente';
import { instantRestart, retourAleatoireDepuisArrivee, retourDepuisArrivee } from './relance';
import { carteCoursesListe, type Destination, medDeVoyage, voyageVers, voyIcone } from './voyages';

export interface ResultatArrivee {
  /** First or best time on this slope. */
  isRecord: boolean;
  /** Best time before this run in ms, 0 without one. */
  prevBest: number;
  /** This run minus `prevBest`. */
  gapMs: number;
  /** The run was not timed. */
  balade: boolean;
  med: ResultatMedaille | null;
}

const ICONES = './assets/img/Icn/';

/** Index of the selected choice among `pdChItems()`. */
let _pdChSel = 0;

const $ = (id: string): HTMLElement | null => document.getElementById(id);

/** Fills an area of the panel, or hides it when there is nothing to put in. */
function remplit(id: string, ...contenu: (Node | string)[]): void {
  const el = $(id);
  if (!el) return;
  el.replaceChildren(...contenu);
  el.style.display = contenu.length > 0 ? '' : 'none';
}

/** Fills and shows the panel. Times in seconds. */
export function ouvrePanneauArrivee(
  runTime: number,
  totalTime: number,
  rec: ResultatArrivee,
): void {
  const panneau = $('arrivalPanel');
  if (!panneau) {
    // Without it nothing would ever take the rider away from here.
    etatJeu.arriveeOuverte = false;
    retourSommet();
    return;
  }
  // Shown first: should a text fail, its buttons still lead away.
  panneau.style.display = 'flex';
  // A message of the last metres would lie over the time.
  crMsgCache();
  etatDescente.pdEtaitChrono = !rec.balade;
  const versant = versantDescendu(!rec.balade);
  remplit('pdTitle', 'Arrivée à ', element('b', '', POST_NOMS[versant]), '\u00a0!');
  remplit('pdCount', ...chasseResume());
  remplitTemps(runTime, totalTime, rec);
  remplit('pdMedaille', ...(rec.med ? medBloc(rec.med) : []));
  remplit('pdCourses', ...coursesFaitesLignes());
  $('pdCourses')?.classList.toggle('principal', rec.balade);
  remplitRecord(rec);
  afficheFigures('pdMsg');
  remplitChoix(rec.balade, versant);
  applyPadGlyphs();
  _pdChSel = Math.max(
    0,
    pdChItems().findIndex((el) => el.id === 'pdContinue'),
  );
  _pdChPaint();
}

function remplitTemps(runTime: number, totalTime: number, { balade }: ResultatArrivee): void {
  if (balade) {
    for (const id of ['pdChrono', 'pdTime', 'pdClassement']) remplit(id);
    return;
  }
  const gras = (texte: string) => element('b', '', texte);
  remplit('pdChrono', chronoHUD(runTime));
  remplit(
    'pdTime',
    'Descente\u00a0: ',
    gras(formatDuree(runTime)),
    '\u00a0·\u00a0Total\u00a0: ',
    gras(formatDuree(totalTime)),
  );
  const record = records.d[etatDescente.versantCible];
  remplit('pdClassement', ...(record ? ['Ton record ici\u00a0: ', gras(formatTemps(record))] : []));
}

function remplitRecord({ isRecord, prevBest, gapMs }: ResultatArrivee): void {
  $('pdPlace')?.classList.toggle('record', isRecord);
  if (isRecord) {
    const badge = element('span', '', 'Meilleur temps sur ce versant\u00a0!');
    remplit('pdPlace', image(`${ICONES}Medaille.png`), badge);
    playBrut(CRIS.oui, 0.55);
  } else if (prevBest > 0 && gapMs > 0) {
    const ecart = element('b', '', `${formatEcart(gapMs)}\u00a0s`);
    const phrase = element('span', '', 'à ', ecart, ' de ton record sur ce versant');
    remplit('pdPlace', image(`${ICONES}electrique.png`), phrase);
  } else {
    remplit('pdPlace');
  }
}

/** After an untimed ride the buttons stand first, and there is no timed descent to repeat. */
function remplitChoix(balade: boolean, versant: number): void {
  const refaire = $('pdRefaire');
  if (refaire) refaire.style.display = balade ? 'none' : '';
  const destinations = carteCoursesListe();
  const courses = destinations.filter((e) => e.fam === 'course');
  const sommets = destinations.filter((e) => e.fam === 'sommet');
  remplit(
    'pdPistes',
    ...colonne('Pars sur une course', courses, versant),
    ...colonne('…ou fais un Downhill', sommets, versant),
  );
  const boutons = $('pdBtns');
  if (boutons) $(balade ? 'pdPistes' : 'pdAide')?.before(boutons);
}

function colonne(titre: string, destinations: Destination[], versant: number): HTMLElement[] {
  if (destinations.length === 0) return [];
  const raccourcis = destinations.map((e) => raccourci(e, versant));
  return [element('div', 'pdFamille', titre), element('div', 'pdCol', ...raccourcis)];
}

function raccourci(e: Destination, versant: number): HTMLElement {
  const bouton = element('button', 'pdPiste', image(voyIcone(e)), element('span', '', e.nom));
  if (e.fam === 'sommet' && e.i === versant) {
    bouton.append(element('small', '', '(actuel)'));
  }
  const medaille = medDeVoyage(e);
  if (medaille) {
    const img = image(MED_ICONE[medaille], MED_NOM[medaille]);
    img.className = 'med';
    img.title = `Médaille : ${MED_NOM[medaille]}`;
    bouton.append(img);
  }
  bouton.onclick = () => _pdVoyage(e);
  return bouton;
}

function _pdVoyage(e: Destination): void {
  if (e.fam === 'sommet') {
    retourDepuisArrivee(e.i);
    return;
  }
  lugeArrete();
  voyage(e);
}

/** Leaves by travel. The sled waits on the ring until the ink covers it. */
function voyage(e: Destination): void {
  $('arrivalPanel')!.style.display = 'none';
  voyageVers(e, () => {
    etatJeu.arriveeOuverte = false;
  });
}

function refait(): void {
  const versant = etatDescente.versantCible;
  const ici = carteCoursesListe().find((e) => e.fam === 'sommet' && e.i === versant);
  if (ici) voyage(ici);
}

/** What can be chosen now, in the order of the page. */
export function pdChItems(): HTMLElement[] {
  const tous = document.querySelectorAll<HTMLElement>(
    '#pdContinue, #pdRefaire, #pdPistes .pdPiste',
  );
  return [...tous].filter((el) => el.style.display !== 'none');
}

function _pdChPaint(): void {
  pdChItems().forEach((el, i) => {
    el.classList.toggle('sel', i === _pdChSel);
    if (i === _pdChSel) el.scrollIntoView({ block: 'nearest' });
  });
}

/** The panel shows; once a choice has been made, the ink only has to come. */
function ouvert(): boolean {
  return etatJeu.arriveeOuverte && $('arrivalPanel')?.style.display !== 'none';
}

/** Moves the selection as the choices stand on the screen. */
export function pdChMove(dx: number, dy: number): void {
  const items = pdChItems();
  if (!ouvert() || items.length === 0) return;
  const places = items.map((el) => el.getBoundingClientRect());
  _pdChSel = choixVoisin(places, _pdChSel, dx, dy);
  _pdChPaint();
}

/** Does what the selected choice says. */
export function pdChValide(): void {
  if (ouvert()) pdChItems()[_pdChSel]?.click();
}

const TOUCHES: Touches = {
  ArrowUp: () => pdChMove(0, -1),
  ArrowDown: () => pdChMove(0, 1),
  ArrowLeft: () => pdChMove(-1, 0),
  ArrowRight: () => pdChMove(1, 0),
  Enter: pdChValide,
};

export const ecranArrivee: Ecran = {
  installe() {
    $('pdContinue')?.addEventListener('click', retourAleatoireDepuisArrivee);
    $('pdRefaire')?.addEventListener('click', refait);
  },
  ouvert: () => etatJeu.arriveeOuverte,
  touche(e) {
    if (!ouvert()) return false;
    e.preventDefault();
    // The rider crosses the line with keys held down: these choose nothing.
    return joueTouche(TOUCHES, e);
  },
  manette(appuis) {
    const dx = appuis.dx();
    const dy = appuis.dy();
    if (dx || dy) pdChMove(dx, dy);
    if (appuis.presse('a')) pdChValide();
    else if (appuis.presse('start')) retourAleatoireDepuisArrivee();
    else if (appuis.presse('b')) instantRestart();
  },
};
