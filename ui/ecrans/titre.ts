// Title screen: continue, start anew, load a saved game.
import { etatJeu } from '../../commun/etat-jeu';
import { _canContinue, getSaves } from '../../modes/progres/parties';
import { dernierePartie, PARTIES_MAX } from '../../modes/progres/sauvegarde-locale';
import { loadMountainFile } from '../../world/objets/chargement-montagne';
import { MAP_FILE } from '../../world/objets/fichier-montagne';
import { type Appuis, creeAppuis } from '../commandes/appuis';
import { _typingInField } from '../commandes/touches';
import { _hiFollow } from './cadre-selection';
import { _msgPartiesPleines, closeSaves, gestionParties, openSaves } from './ecran-parties';
import { _titlePlayResume, attendMontagne, etatLancement, revientAuTitre } from './lancement';
import { toggleFullscreen } from './reglages';

const ACTIONS: Record<string, () => void> = {
  titleContinue: continueDerniere,
  titlePlay: startNew,
  titleParties: openSaves,
};

let focusables: HTMLElement[] = [];
let titleSel = 0;
const tp: Appuis = creeAppuis();

const $ = (id: string): HTMLElement | null => document.getElementById(id);

/** Builds and shows the title behind the loading screen; settles once the mountain's objects stand. */
export function setupTitle(): Promise<void> {
  const chargement = loadMountainFile(MAP_FILE);
  attendMontagne(chargement);
  $('titleInner')?.addEventListener('click', clic);
  $('titleInner')?.addEventListener('focusin', (e) => choisit(boutonDe(e)));
  window.addEventListener('keydown', touche);
  _titleHome();
  return chargement;
}

/** A new game, unless the list of saved games is full: then the list, and why. */
export function startNew(): void {
  if (getSaves().length < PARTIES_MAX) _titlePlayResume(null);
  else {
    openSaves();
    gestionParties().annonce(_msgPartiesPleines());
  }
}

function continueDerniere(): void {
  const partie = dernierePartie(getSaves());
  if (partie) _titlePlayResume(partie);
  else openSaves();
}

/** Shows the title as it greets the player: its most likely choice selected, held buttons mute. */
export function _titleHome(): void {
  revientAuTitre();
  closeSaves();
  tp.retient();
  titleSel = 0;
  _refreshTitleContinue();
}

/** After any change of the saved games. */
export function _refreshTitleContinue(): void {
  const reprise = _canContinue();
  for (const id of Object.keys(ACTIONS)) {
    const b = $(id);
    if (!b) continue;
    b.hidden = !reprise && id !== 'titlePlay';
    const premier = id === (reprise ? 'titleContinue' : 'titlePlay');
    b.classList.toggle('tPrim', premier);
    b.classList.toggle('tSec', !premier);
  }
  focusables = Object.keys(ACTIONS).flatMap((id) => {
    const b = $(id);
    return b && !b.hidden ? [b] : [];
  });
  titleSel = Math.min(titleSel, focusables.length - 1);
  paint();
}

function paint(): void {
  focusables.forEach((b, i) => {
    b.classList.toggle('foc', i === titleSel);
  });
  _hiFollow($('titleInner'), () => focusables[titleSel]);
}

/** Left and right wrap around; up and down stop at the ends. */
export function titreVoisin(sel: number, n: number, dx: number, dy: number): number {
  if (dx !== 0) return (sel + dx + n) % n;
  return Math.max(0, Math.min(n - 1, sel + dy));
}

function navigue(dx: number, dy: number): void {
  titleSel = titreVoisin(titleSel, focusables.length, dx, dy);
  paint();
}

function activate(): void {
  ACTIONS[focusables[titleSel]?.id ?? 'titlePlay']?.();
}

/** The title hears presses; while a game is starting none changes anything. */
function titreDevant(): boolean {
  if (etatJeu.playing || etatLancement._playPending) return false;
  return !etatJeu._savesOpen && !etatJeu._infoOpen;
}

const TOUCHES: Record<string, () => void> = {
  ArrowLeft: () => navigue(-1, 0),
  ArrowRight: () => navigue(1, 0),
  ArrowUp: () => navigue(0, -1),
  ArrowDown: () => navigue(0, 1),
  Enter: activate,
};

function touche(e: KeyboardEvent): void {
  if (!titreDevant() || _typingInField(e) || !Object.hasOwn(TOUCHES, e.code)) return;
  e.preventDefault();
  if (e.code !== 'Enter' || !e.repeat) TOUCHES[e.code]();
}

function boutonDe(e: Event): number {
  return focusables.findIndex((b) => b.contains(e.target as Node));
}

function choisit(i: number): void {
  if (i < 0 || i === titleSel) return;
  titleSel = i;
  paint();
}

function clic(e: Event): void {
  const i = boutonDe(e);
  if (i < 0 || !titreDevant()) return;
  choisit(i);
  activate();
}

/** The title's gamepad, once an image while no game is on and the saves screen is closed. */
export function _pollTitlePad(): void {
  if (!titreDevant() || !tp.lit()) return;
  if (tp.presse('left')) navigue(-1, 0);
  if (tp.presse('right')) navigue(1, 0);
  if (tp.presse('up')) navigue(0, -1);
  if (tp.presse('down')) navigue(0, 1);
  if (tp.presse('y')) toggleFullscreen();
  if (tp.presse('a')) activate();
  else if (tp.presse('start')) startNew();
}
