// Plan of the mountain, over the whole window: where one is, riddles, travel, and one waypoint.
// While a time runs it lists destinations instead of riddles.

import type { Appuis } from '../../commandes/appuis';
import { type Ecran, joueTouche, type Touches } from '../../commandes/devant';
import { axe, padChoisi } from '../../commandes/manette';
import { applyPadGlyphs, hasPad, padBrand } from '../../commandes/pad-glyphes';
import { element, image, soude } from '../../commun/elements';
import { crMsg } from '../../commun/message';
import { muet } from '../../commun/muet';
import { creePasMesure } from '../../commun/pas-mesure';
import { etatDescente } from '../../etat/etat-descente';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge } from '../../etat/etat-luge';
import { pausePose } from '../../etat/pause-etat';
import { versantDescendu } from '../../modes/descentes/descente';
import { carteCoursesListe, voyageVers } from '../../modes/descentes/voyages';
import {
  CHASSE_TOTAL,
  reglages as chasse,
  chasseTrouves,
  etatChasse,
} from '../../modes/progres/etoiles-trouvees';
import { ETOILE_ICN } from '../../modes/progres/hud-etoiles';
import { renderPause } from '../ecrans/menu-pause';
import { carteDessine, carteVise, duPlan } from './carte-dessin';
import { carteModeCourses, etatCarte, wpEfface, wpPose, wpVise } from './carte-etat';
import { lignesCourses, lignesIndices, lignesVoyage } from './carte-listes';
import { chargeFond } from './fond-carte';

export const reglages = {
  /** The plan opens from play while a race runs. */
  ENABLE_CARTE_EN_COURSE: true,
};

/** The plan was opened from play and holds the pause that it took. */
let _carteDepuisJeu = false;
/** Riddle that the player has marked, -1 for none. The mark goes with the choice. */
let _carteZone = -1;
/** Column that the arrows go through, 0 on the left, and the row chosen there. */
let _carteCol: 0 | 1 = 1;
let _carteGSel = 0;
/** Between two readings of the stick. */
const pas = creePasMesure();

const $ = (id: string): HTMLElement | null => document.getElementById(id);

const rangs = (selecteur: string): HTMLElement[] =>
  [...document.querySelectorAll<HTMLElement>(selecteur)].filter((el) => el.offsetParent);

const gauche = (): HTMLElement[] => rangs('#carteVoyage .vRow, #carteBoutons button');
const droite = (): HTMLElement[] => rangs('#carteListe .cRow');
const aGauche = (): boolean => _carteCol === 0 && !carteModeCourses();

/** From play the plan opens unless a descent is timed; the pause menu always opens it. */
export function carteLibre(): boolean {
  const { chrono, crEnCours } = etatDescente;
  const libre = !chrono && (crEnCours < 0 || reglages.ENABLE_CARTE_EN_COURSE);
  return etatJeu.playing && !etatJeu.inkBusy && libre;
}

export function carteOuvre(): void {
  const panneau = $('cartePanel');
  if (!panneau) return;
  _carteDepuisJeu = !etatJeu.paused;
  if (_carteDepuisJeu) pausePose(true);
  etatJeu.carteOpen = true;
  panneau.hidden = false;
  renderPause();
  applyPadGlyphs();
  etatCarte.wpCur = { u: etatLuge.rx, v: etatLuge.rz };
  // What went by since the plan was last open moves nothing.
  pas(0);
  _carteZone = -1;
  _carteGSel = 0;
  remplit();
  const [premier] = droite();
  // Whoever looks at the plan in a timed descent most likely wants to ride it again.
  etatCarte.carteSel = etatDescente.chrono ? versantIci() : Number(premier?.dataset.k ?? 0);
  _carteCol = premier ? 1 : 0;
  carteMaj();
}

export function carteFerme(): void {
  const panneau = $('cartePanel');
  if (panneau) panneau.hidden = true;
  etatJeu.carteOpen = false;
  if (_carteDepuisJeu) pausePose(false);
  _carteDepuisJeu = false;
  renderPause();
}

/** Why no travel begins, and the way out. */
function enCourse(): string {
  const bouton = padBrand() === 'playstation' ? '○' : 'B';
  return `Termine ou abandonne ta course avant de voyager : de retour en piste, ${hasPad() ? bouton : 'R'} te ramène à son départ`;
}

function info(): (Node | string)[] {
  if (etatDescente.crEnCours >= 0) return [soude(`${enCourse()}.`)];
  if (carteModeCourses()) {
    const retour = element('span', '', 'Les indices d’étoiles reviennent ');
    retour.append(element('b', '', 'hors chrono'), '.');
    return ['Valide une ligne\u00a0: on t’emmène directement au départ. ', retour];
  }
  if (!chasse.ENABLE_CHASSE) return [];
  return [image(ETOILE_ICN), element('b', '', `${chasseTrouves()} / ${CHASSE_TOTAL}`), ' étoiles'];
}

/** Lists and texts, from the state of the game. */
function remplit(): void {
  const courses = carteModeCourses();
  $('cartePanel')?.classList.toggle('courses', courses);
  $('carteInfo')?.replaceChildren(...info());
  $('carteVoyage')?.replaceChildren(...lignesVoyage());
  const lignes = courses ? lignesCourses() : lignesIndices();
  $('carteListe')?.replaceChildren(...lignes);
  const colonne = $('carteDroite');
  if (colonne) colonne.hidden = lignes.length === 0;
}

/** Shows what is chosen. */
function marque(): void {
  const enGauche = aGauche();
  $('cartePanel')?.classList.toggle('aGauche', enGauche);
  gauche().forEach((el, i) => {
    el.classList.toggle('sel', enGauche && i === _carteGSel);
  });
  for (const el of droite()) {
    const k = Number(el.dataset.k);
    el.classList.toggle('sel', k === etatCarte.carteSel);
    el.classList.toggle('allume', !carteModeCourses() && k === _carteZone);
  }
  choisi()?.scrollIntoView({ block: 'nearest' });
}

function choisi(): HTMLElement | undefined {
  return (aGauche() ? gauche() : droite()).find((el) => el.classList.contains('sel'));
}

/** Plan and choice, after either has changed. */
export function carteMaj(): void {
  marque();
  carteDessine();
}

/** Goes `d` rows down the column, and round its ends. */
export function carteMove(d: number): void {
  const lignes = aGauche() ? gauche() : droite();
  if (lignes.length === 0) return;
  const ici = lignes.findIndex((el) => el.classList.contains('sel'));
  const n = lignes.length;
  const i = (((Math.max(0, ici) + d) % n) + n) % n;
  if (aGauche()) _carteGSel = i;
  else {
    const k = Number(lignes[i].dataset.k);
    etatCarte.carteSel = k;
    if (_carteZone >= 0) _carteZone = etatChasse.chasseMask[k] === '1' ? -1 : k;
  }
  marque();
  // The plan shows the start that is chosen, but never where a riddle leads.
  if (carteModeCourses()) carteDessine();
}

export function carteColMove(d: number): void {
  if (carteModeCourses() || droite().length === 0) return;
  _carteCol = d < 0 ? 0 : 1;
  marque();
}

/** Does what a click on the chosen row does. */
export function carteActive(): void {
  choisi()?.click();
}

function voyage(k: number): void {
  const destination = carteCoursesListe()[k];
  if (!destination) return;
  if (etatDescente.crEnCours >= 0) {
    crMsg(`🏁 ${enCourse()}`, 3500);
    return;
  }
  carteFerme();
  // A plan opened from the pause menu leaves that menu too.
  pausePose(false);
  renderPause();
  voyageVers(destination);
}

/** Place among the destinations of the slope that is being ridden. */
function versantIci(): number {
  const versant = versantDescendu();
  return carteCoursesListe().findIndex((e) => e.fam === 'sommet' && e.i === versant);
}

function indice(i: number): void {
  etatCarte.carteSel = i;
  const trouve = etatChasse.chasseMask[i] === '1';
  if (trouve) crMsg('⭐ Déjà récoltée — elle est marquée sur la carte', 1800);
  _carteZone = trouve || _carteZone === i ? -1 : i;
  marque();
}

function efface(): void {
  if (!carteModeCourses() && wpEfface()) carteVise();
}

/** Puts the waypoint at the cursor. */
function pose(): void {
  if (carteModeCourses()) return;
  wpPose(etatCarte.wpCur);
  carteVise();
}

function clicPlan(e: MouseEvent, plan: Element): void {
  const { left, top, width } = plan.getBoundingClientRect();
  etatCarte.wpCur = duPlan(width, e.clientX - left, e.clientY - top);
  pose();
}

function clic(e: MouseEvent): void {
  const cible = e.target as Element;
  const ligne = cible.closest<HTMLElement>('.vRow, .cRow');
  if (ligne) {
    const k = Number(ligne.dataset.k);
    if (ligne.classList.contains('indice')) indice(k);
    else voyage(k);
  } else if (cible.id === 'carteCv') clicPlan(e, cible);
  else if (cible.closest('#carteSommet')) voyage(versantIci());
  else if (cible.closest('#carteEffaceRep')) efface();
  else if (cible.closest('#carteClose') || cible.id === 'cartePanel') carteFerme();
}

const TOUCHES: Touches = {
  Escape: carteFerme,
  // By its name: where the letter stands depends on the keyboard.
  m: carteFerme,
  M: carteFerme,
  ArrowDown: () => carteMove(1),
  ArrowUp: () => carteMove(-1),
  ArrowLeft: () => carteColMove(-1),
  ArrowRight: () => carteColMove(1),
  PageDown: () => carteMove(8),
  PageUp: () => carteMove(-8),
  Enter: carteActive,
  Delete: efface,
  Backspace: efface,
};

function manette(appuis: Appuis): void {
  const dt = pas(1 / 60);
  const pad = padChoisi();
  if (wpVise(axe(pad, 0), axe(pad, 1), dt) && !carteModeCourses()) carteVise();
  const dy = appuis.dy();
  const dx = appuis.dx();
  if (dy) carteMove(dy);
  if (dx) carteColMove(dx);
  if (appuis.presse('lb')) pose();
  if (appuis.presse('x')) efface();
  if (appuis.presse('a')) carteActive();
  else if (appuis.presse('b') || appuis.presse('start') || appuis.presse('select')) carteFerme();
}

export const ecranCarte: Ecran = {
  installe() {
    $('cartePanel')?.addEventListener('click', clic);
    window.addEventListener('resize', () => {
      if (etatJeu.carteOpen) carteDessine();
    });
    void chargeFond();
    // A canvas doesn't wait for fonts, and would measure its texts with another one.
    document.fonts.load('700 13px Poppins, Symboles', 'a🏮').catch((e) => muet(e, 'carte:police'));
  },
  ouvert: () => etatJeu.carteOpen,
  touche: (e) => joueTouche(TOUCHES, e, true),
  // It aims the waypoint.
  gardeManche: true,
  manette,
};
