// What opens the pause menu and what its buttons do.
import { toggleMute } from '../../audio/audio-jeu';
import type { Appuis } from '../../commandes/appuis';
import { type Ecran, ecranDevant, joueTouche, type Touches } from '../../commandes/devant';
import { lacheLesTouches } from '../../commandes/touches';
import { crMsgCache } from '../../commun/message';
import { muet } from '../../commun/muet';
import { etatJeu } from '../../etat/etat-jeu';
import { pausePose } from '../../etat/pause-etat';
import { descRange } from '../../modes/descentes/lignes-descente';
import { instantRestart } from '../../modes/descentes/relance';
import { autoSaveLocal, etatParties, sauveEtConfirme } from '../../modes/progres/parties';
import { carteLibre, carteOuvre } from '../carte/carte-jeu';
import { etatLancement } from './lancement';
import {
  changeVue,
  etatMenuPause,
  pauseCascade,
  pauseMoveH,
  pauseMoveV,
  pBtns,
  pressFx,
  renderPause,
  vueReglages,
} from './menu-pause';
import { doQuit, openQuitConfirm } from './quitter';
import { regleLigne, renderSettingsLabels, toggleFullscreen } from './reglages';

/** The player's pause: opens the menu over a frozen game, or resumes. */
export function togglePause(): void {
  pausePose(!etatJeu.paused);
  if (etatJeu.paused) {
    autoSaveLocal();
    descRange();
    // What was said of the ride would lie over the menu.
    crMsgCache();
  }
  changeVue(false);
  renderSettingsLabels();
  renderPause();
  if (etatJeu.paused) pauseCascade();
}

function reprend(): void {
  pausePose(false);
  renderPause();
}

function entre(reglages: boolean): void {
  changeVue(reglages);
  renderSettingsLabels();
  renderPause();
  pauseCascade();
}

async function enregistre(): Promise<void> {
  if (!etatParties.gameSaved) await sauveEtConfirme();
  renderPause();
}

const ACTIONS: Record<string, () => unknown> = {
  resume: reprend,
  restart() {
    reprend();
    instantRestart();
  },
  settings: () => entre(true),
  settingsBack: () => entre(false),
  sound: toggleMute,
  fullscreen: toggleFullscreen,
  save: enregistre,
  carte: carteOuvre,
  quit: () => (etatJeu.playing ? openQuitConfirm() : doQuit()),
};

/** Does what the selected button says. */
export function pauseActivate(): void {
  pBtns()[etatMenuPause.pauseSel]?.click();
}

/** Buttons that open a screen have no action here: their screen hears the click itself. */
function clic(e: Event): void {
  const bouton = choisit(e);
  if (!bouton) return;
  pressFx(bouton);
  const act = bouton.dataset.act ?? '';
  if (regleLigne(act)) renderPause();
  else ACTIONS[act]?.();
}

/** Left or right on a settings line; false when the line has no value. */
export function pauseNudge(dir: -1 | 1): boolean {
  const bouton = pBtns()[etatMenuPause.pauseSel];
  if (!regleLigne(bouton?.dataset.act ?? '', dir)) return false;
  pressFx(bouton);
  renderPause();
  return true;
}

/** Back from the settings to the menu, or from the menu to the game. */
function pauseRetour(): void {
  if (vueReglages()) {
    changeVue(false);
    renderPause();
  } else reprend();
}

/** Freezes play when nobody looks at it any more. Nothing ever resumes by itself. */
export function pauseAuto(): void {
  try {
    if (ecranDevant() !== ecranJeu || etatJeu.paused || etatJeu.editMode) return;
    if (etatJeu.inkBusy) return;
    togglePause();
    console.log('[pause] partie mise en pause');
  } catch (e) {
    muet(e, 'pause:auto');
  }
}

function quitteDesYeux(): void {
  lacheLesTouches();
  pauseAuto();
}

function carteAuVol(): void {
  if (carteLibre()) carteOuvre();
}

const TOUCHES: Touches = {
  Escape: togglePause,
  KeyP: togglePause,
  Space: togglePause,
  // By its name: where the letter stands depends on the keyboard.
  m: carteAuVol,
  M: carteAuVol,
};

const TOUCHES_MENU: Touches = {
  ...TOUCHES,
  Escape: () => (vueReglages() ? pauseRetour() : togglePause()),
  ArrowUp: () => pauseMoveV(-1),
  ArrowDown: () => pauseMoveV(1),
  ArrowLeft: () => pauseMoveH(-1) || pauseNudge(-1),
  ArrowRight: () => pauseMoveH(1) || pauseNudge(1),
  Enter: pauseActivate,
};

function manetteMenu(appuis: Appuis): void {
  const dy = appuis.dy();
  const dx = appuis.dx();
  if (dy) pauseMoveV(dy);
  if (dx && !pauseMoveH(dx)) pauseNudge(dx);
  if (appuis.presse('a')) pauseActivate();
  else if (appuis.presse('b')) pauseRetour();
}

/** The title may still lie over the game's first image: whoever presses a key there doesn't see what opens. */
const commence = (): boolean => etatLancement.playPending;

/** The game with its pause menu. */
export const ecranJeu: Ecran = {
  installe,
  ouvert: () => etatJeu.playing,
  touche: (e) => !commence() && joueTouche(etatJeu.paused ? TOUCHES_MENU : TOUCHES, e),
  manette(appuis) {
    if (commence()) return;
    if (appuis.presse('start')) togglePause();
    if (etatJeu.paused) manetteMenu(appuis);
    else if (appuis.presse('select')) carteAuVol();
    else if (appuis.presse('b')) instantRestart();
  },
};

function choisit(e: Event): HTMLElement | null {
  const bouton = (e.target as Element).closest<HTMLElement>('.pbtn');
  const i = bouton ? pBtns().indexOf(bouton) : -1;
  if (i < 0) return null;
  if (i !== etatMenuPause.pauseSel) {
    etatMenuPause.pauseSel = i;
    renderPause();
  }
  return bouton;
}

/** The menu's mouse, and whatever takes the player's eyes off the game. */
function installe(): void {
  const menu = document.getElementById('pause');
  menu?.addEventListener('focusin', choisit);
  menu?.addEventListener('click', clic);
  window.addEventListener('blur', quitteDesYeux);
  document.addEventListener('visibilitychange', () => {
    if (document.hidden) quitteDesYeux();
  });
}
