// Two panels to read: how to play, from the title or the pause, and the records of the game. What lies
// beneath stays as it is.

import type { Appuis } from '../../commandes/appuis';
import { type Ecran, joueTouche, type Touches } from '../../commandes/devant';
import { axe, padChoisi } from '../../commandes/manette';
import { applyPadGlyphs } from '../../commandes/pad-glyphes';
import { element, image } from '../../commun/elements';
import { creePasMesure } from '../../commun/pas-mesure';
import { etatDescente } from '../../etat/etat-descente';
import { etatJeu } from '../../etat/etat-jeu';
import { etatLuge } from '../../etat/etat-luge';
import { nomCourse } from '../../modes/courses/course';
import { MED_ICONE, MED_NOM, MEDAILLES, type Seuils } from '../../modes/progres/medailles';
import { records } from '../../modes/progres/records';
import {
  formatTemps,
  type StatsEpreuve,
  statistiquesPartie,
} from '../../modes/progres/statistiques';
import { POST_NOMS } from '../../terrain/formes/versants';

/** Pixels that a stick pushed all the way scrolls in a sixtieth of a second; the cross does less. */
export const INFO_SCROLL_SPD = 13;
/**
 * Share of a full stick: 0.7 × 13 gives 9.1 pixels in a sixtieth of a second.
 */
const PART_CROIX = 0.7;
/** A stick at rest is never quite still. */
const REPOS = 0.18;

/**
 * What tells the two panels apart; `ouvre`, `ferme` and `ecran` do the rest for both. The id also
 * has to match the `data-act` of the button in the pause menu.
 */
interface Panneau {
  /** Ids of the layer, its card and its close button begin with it. */
  id: 'info' | 'records';
  /** Its flag in `etatJeu`. */
  drapeau: 'infoOpen' | 'recordsOpen';
  /**
   * Runs at each opening, so the figures are those of that moment.
   */
  remplit?(): void;
}

const AIDE: Panneau = { id: 'info', drapeau: 'infoOpen' };
const STATISTIQUES: Panneau = { id: 'records', drapeau: 'recordsOpen', remplit: _fillRecords };

const $ = (id: string): HTMLElement | null => document.getElementById(id);

/**
 * Without its layer or card nothing changes: a raised flag would hand keys and gamepad to a panel
 * that can't be seen.
 */
function ouvre({ id, drapeau, remplit }: Panneau): void {
  const voile = $(`${id}Panel`);
  const carte = $(`${id}Card`);
  if (!voile || !carte) return;
  etatJeu[drapeau] = true;
  // Comes before the scrolling and the focus, which have no effect on an element that isn't
  // displayed.
  voile.style.display = 'flex';
  remplit?.();
  carte.scrollTop = 0;
  // The keys that scroll a page then scroll the card.
  carte.focus();
  applyPadGlyphs();
}

/**
 * The flag falls even if the layer is missing, so the screen can't stay in front with nothing to
 * show.
 */
function ferme({ id, drapeau }: Panneau): void {
  etatJeu[drapeau] = false;
  const voile = $(`${id}Panel`);
  if (voile) voile.style.display = 'none';
}

export const openInfo = (): void => ouvre(AIDE);
export const closeInfo = (): void => ferme(AIDE);
export const openRecords = (): void => ouvre(STATISTIQUES);
export const closeRecords = (): void => ferme(STATISTIQUES);

const pas = creePasMesure();

/** Once an image. */
function defile(carte: HTMLElement | null): void {
  // Scrolling follows time, not images: a step of a thirtieth of a second counts as 2 sixtieths,
  // so a full stick moves the card 2 × 13 = 26 pixels.
  const sixtiemes = pas(1 / 60) * 60;
  const pad = padChoisi();
  if (!carte || !pad) return;
  const manche = axe(pad, 1);
  // In the standard layout 13 is down and 12 is up: down gives 1, up gives -1, both together 0.
  const croix = Number(pad.buttons[13]?.pressed ?? 0) - Number(pad.buttons[12]?.pressed ?? 0);
  // Inside the rest zone the stick counts as 0; beyond it, its value is used whole, so 0.2 gives
  // 0.2. Stick and cross add up: both fully down make 1.7, or 22.1 pixels in a sixtieth.
  const elan = (Math.abs(manche) > REPOS ? manche : 0) + croix * PART_CROIX;
  if (elan) carte.scrollTop += elan * INFO_SCROLL_SPD * sixtiemes;
}

/**
 * Turns a panel's description into a screen. Keys, gamepad and clicks all close through the same
 * `clos`, so flag and layer change together.
 */
function ecran(panneau: Panneau): Ecran {
  const { id, drapeau } = panneau;
  const clos = () => ferme(panneau);
  const touches: Touches = { Escape: clos, Enter: clos };
  return {
    installe() {
      $('pause')
        ?.querySelector(`[data-act=${id}]`)
        ?.addEventListener('click', () => ouvre(panneau));
      const voile = $(`${id}Panel`);
      // One listener serves the backdrop and the close button. A click on the card bubbles up here
      // too, but its target is neither, so reading or selecting text leaves the panel open.
      // `closest` also catches a click on something inside the button.
      voile?.addEventListener('click', (e) => {
        const cible = e.target as Element;
        if (cible === voile || cible.closest('.fermer')) clos();
      });
    },
    ouvert: () => etatJeu[drapeau],
    touche: (e) => joueTouche(touches, e),
    manette(appuis: Appuis) {
      defile($(`${id}Card`));
      if (appuis.presse('a') || appuis.presse('b') || appuis.presse('start')) clos();
    },
  };
}

export const ecranAide: Ecran = ecran(AIDE);
export const ecranStatistiques: Ecran = ecran(STATISTIQUES);

/**
 * Rounds, then groups the digits the French way: 1234.6 reads as 1 235 pts.
 */
const points = (n: number): string => `${Math.round(n).toLocaleString('fr-FR')} pts`;

/** What each medal asks for, the easiest first. */
function _statsPaliers(seuils: Seuils | null, texte: (n: number) => string): HTMLElement {
  // The thresholds can be missing; the line then says so, and the record beside it still shows.
  if (!seuils) return element('div', 'stPaliers', 'Barème indisponible');
  // `toReversed` makes a copy: the shared list keeps its order for whoever else reads it.
  const paliers = MEDAILLES.toReversed().map((m) =>
    element('span', '', image(MED_ICONE[m], MED_NOM[m]), `${MED_NOM[m]} ${texte(seuils[m])}`),
  );
  return element('div', 'stPaliers', ...paliers);
}

/**
 * One row for a downhill or a course. Record and thresholds go through the same `formatTemps`, so
 * they can be compared at a glance.
 */
function epreuve({ nom, record, seuils }: StatsEpreuve): HTMLElement {
  const temps = element('b', record ? 'tenu' : '', formatTemps(record));
  return element(
    'div',
    'stEpreuve',
    element('div', 'stNom', element('span', '', nom), element('small', '', 'Record '), temps),
    _statsPaliers(seuils, formatTemps),
  );
}

const D_OU_VIENNENT_LES_POINTS =
  'Les points viennent des rails, des obstacles sautés et des piquets ; à la manette, des vrilles aussi.';

/** Writes the records of the game into the panel. */
function _fillRecords(): void {
  // Downhill records are found by position, so `POST_NOMS` and `records.d` must keep the same
  // order. Course records are found by name: reordering courses does no harm as long as
  // `nomCourse` gives the same names, but a changed name loses sight of its record.
  const { downhills, courses, figures } = statistiquesPartie({
    downhills: POST_NOMS.map((nom, i) => ({ nom: `Downhill de ${nom}`, record: records.d[i] })),
    courses: etatDescente.COURSES.map((course, i) => {
      const nom = nomCourse(course, i);
      return { nom, record: records.c[nom] };
    }),
    scoreRecord: etatLuge.scoreRecord,
  });
  // Replaces what the last opening wrote; appending would pile up copies.
  $('recordsMe')?.replaceChildren(
    element(
      'div',
      '',
      element('div', 'stTileLbl', 'Meilleur score de figures'),
      element('div', 'stTileVal', points(figures.record)),
    ),
    _statsPaliers(figures.seuils, points),
    element('p', '', D_OU_VIENNENT_LES_POINTS),
  );
  $('recordsDownhills')?.replaceChildren(...downhills.map(epreuve));
  // An empty list is taken for courses still loading. The text stays until the panel is opened
  // again, since nothing redraws it meanwhile.
  $('recordsCourses')?.replaceChildren(
    ...(courses.length > 0 ? courses.map(epreuve) : ['Courses en cours de chargement…']),
  );
}
