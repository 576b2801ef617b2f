// Title screen: continue, start anew, learn how to play, see the saved games.

import type { Appuis } from '../../commandes/appuis';
import { type Ecran, ecranDevant, joueTouche, type Touches } from '../../commandes/devant';
import { clampv } from '../../commun/calcul';
import { etatJeu } from '../../etat/etat-jeu';
import { canContinue, getSaves } from '../../modes/progres/parties';
import { dernierePartie, PARTIES_MAX } from '../../modes/progres/sauvegarde-locale';
import { hiFollow } from './cadre-selection';
import { closeSaves, gestionParties, msgPartiesPleines, openSaves } from './ecran-parties';
import { etatLancement, revientAuTitre, titlePlayResume } from './lancement';
import { openInfo } from './panneaux-aide';

const ACTIONS: Record<string, () => void> = {
  titleContinue: continueDerniere,
  titlePlay: startNew,
  titleHow: openInfo,
  titleParties: openSaves,
};

let focusables: HTMLElement[] = [];
let titleSel = 0;

const $ = (id: string): HTMLElement | null => document.getElementById(id);

/** Builds and shows the title, behind the loading screen. */
export function setupTitle(): void {
  $('titleInner')?.addEventListener('click', clic, true);
  $('titleInner')?.addEventListener('focusin', (e) => choisit(boutonDe(e)));
  titleHome();
}

/** A new game, unless the list of saved games is full: then the list, and why. */
export function startNew(): void {
  if (getSaves().length < PARTIES_MAX) titlePlayResume(null);
  else {
    openSaves();
    gestionParties().annonce(msgPartiesPleines());
  }
}

function continueDerniere(): void {
  const partie = dernierePartie(getSaves());
  if (partie) titlePlayResume(partie);
  else openSaves();
}

/** Shows the title as it greets the player: its most likely choice selected. */
export function titleHome(): void {
  revientAuTitre();
  closeSaves();
  titleSel = 0;
  refreshTitleContinue();
}

/** After any change of the saved games. */
export function refreshTitleContinue(): void {
  const reprise = canContinue();
  for (const id of Object.keys(ACTIONS)) {
    const b = $(id);
    if (!b) continue;
    b.hidden = !reprise && id === 'titleContinue';
    const premier = id === (reprise ? 'titleContinue' : 'titlePlay');
    b.classList.toggle('tPrim', premier);
    b.classList.toggle('tSec', !premier);
  }
  const tous = $('titleInner')?.querySelectorAll<HTMLElement>('.tbtn') ?? [];
  focusables = [...tous].filter((b) => !b.hidden);
  titleSel = Math.min(titleSel, focusables.length - 1);
  paint();
}

function paint(): void {
  focusables.forEach((b, i) => {
    b.classList.toggle('foc', i === titleSel);
  });
  hiFollow($('titleInner'), () => focusables[titleSel]);
}

/** Left and right wrap around; up and down stop at the ends. */
function titreVoisin(sel: number, n: number, dx: number, dy: number): number {
  if (dx !== 0) return (sel + dx + n) % n;
  return clampv(sel + dy, 0, n - 1);
}

function navigue(dx: number, dy: number): void {
  titleSel = titreVoisin(titleSel, focusables.length, dx, dy);
  paint();
}

function activate(): void {
  focusables[titleSel]?.click();
}

const TOUCHES: Touches = {
  ArrowLeft: () => navigue(-1, 0),
  ArrowRight: () => navigue(1, 0),
  ArrowUp: () => navigue(0, -1),
  ArrowDown: () => navigue(0, 1),
  Enter: activate,
};

export const ecranTitre: Ecran = {
  // Not before it stands, and while a game is starting no press changes anything.
  ouvert: () => focusables.length > 0 && !etatJeu.playing && !etatLancement.playPending,
  touche: (e) => joueTouche(TOUCHES, e, true),
  manette: _pollTitlePad,
};

function boutonDe(e: Event): number {
  return focusables.findIndex((b) => b.contains(e.target as Node));
}

function choisit(i: number): void {
  if (i < 0 || i === titleSel) return;
  titleSel = i;
  paint();
}

/** Before the buttons themselves: some belong to the screen that they open. */
function clic(e: Event): void {
  const i = boutonDe(e);
  if (ecranDevant() !== ecranTitre) e.stopPropagation();
  else if (i >= 0) {
    choisit(i);
    ACTIONS[focusables[i].id]?.();
  }
}

function _pollTitlePad(appuis: Appuis): void {
  const dx = appuis.dx();
  const dy = appuis.dy();
  if (dx || dy) navigue(dx, dy);
  if (appuis.presse('a')) activate();
  else if (appuis.presse('start')) startNew();
}
