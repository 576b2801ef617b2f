// What opens the pause menu and what its buttons do.
import { toggleMute } from '../../audio/audio-jeu';
import { etatJeu } from '../../commun/etat-jeu';
import { muet } from '../../commun/muet';
import { instantRestart } from '../../modes/descentes/relance';
import { _sauveEtConfirme, autoSaveLocal, etatParties } from '../../modes/progres/parties';
import { _lacheLesTouches, _typingInField } from '../commandes/touches';
import {
  _pauseCascade,
  _pauseMoveH,
  _pauseMoveV,
  _pressFx,
  changeVue,
  etatMenuPause,
  pBtns,
  renderPause,
  vueReglages,
} from './menu-pause';
import { _pausePose } from './pause-etat';
import { doQuit, openQuitConfirm } from './quitter';
import { _renderSettingsLabels, regleLigne, toggleFullscreen } from './reglages';

/** The player's pause: opens the menu over a frozen game, or resumes. */
export function togglePause(): void {
  _pausePose(!etatJeu.paused);
  if (etatJeu.paused) autoSaveLocal();
  changeVue(false);
  _renderSettingsLabels();
  renderPause();
  if (etatJeu.paused) _pauseCascade();
}

function reprend(): void {
  _pausePose(false);
  renderPause();
}

function entre(reglages: boolean): void {
  changeVue(reglages);
  _renderSettingsLabels();
  renderPause();
  _pauseCascade();
}

async function enregistre(): Promise<void> {
  if (!etatParties._gameSaved) await _sauveEtConfirme();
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
  quit: () => (etatJeu.playing ? openQuitConfirm() : doQuit()),
};

/** Does what the selected button says. */
export function pauseActivate(): void {
  const bouton = pBtns()[etatMenuPause.pauseSel];
  _pressFx(bouton);
  const act = bouton?.dataset.act ?? 'resume';
  if (regleLigne(act)) renderPause();
  else ACTIONS[act]?.();
}

/** Left or right on a settings line; false when the line has no value. */
export function _pauseNudge(dir: -1 | 1): boolean {
  const bouton = pBtns()[etatMenuPause.pauseSel];
  if (!regleLigne(bouton?.dataset.act ?? '', dir)) return false;
  _pressFx(bouton);
  renderPause();
  return true;
}

/** Back from the settings to the menu, or from the menu to the game. */
export function pauseRetour(): void {
  if (vueReglages()) {
    changeVue(false);
    renderPause();
  } else reprend();
}

/** Another screen stands before the menu and hears keys itself. */
function menuCouvert(): boolean {
  return (
    etatJeu._savesOpen ||
    etatJeu._quitConfirmOpen ||
    etatJeu._raOpen ||
    etatJeu._infoOpen ||
    etatJeu._recordsOpen ||
    etatJeu._customOpen ||
    etatJeu._carteOpen ||
    etatJeu.arriveeOuverte
  );
}

/** Freezes play when nobody looks at it any more. Nothing ever resumes by itself. */
export function _pauseAuto(): void {
  try {
    if (!etatJeu.playing || etatJeu.paused || etatJeu.editMode) return;
    if (menuCouvert() || etatJeu._inkBusy) return;
    togglePause();
    console.log('[pause] partie mise en pause');
  } catch (e) {
    muet(e, 'pause:auto');
  }
}

function quitteDesYeux(): void {
  _lacheLesTouches();
  _pauseAuto();
}

const FLECHES: Record<string, () => void> = {
  ArrowUp: () => _pauseMoveV(-1),
  ArrowDown: () => _pauseMoveV(1),
  ArrowLeft: () => _pauseMoveH(-1) || _pauseNudge(-1),
  ArrowRight: () => _pauseMoveH(1) || _pauseNudge(1),
  Enter: pauseActivate,
};

function touche(e: KeyboardEvent): void {
  if (!etatJeu.playing || menuCouvert() || _typingInField(e)) return;
  // A button that the mouse has pressed keeps the focus: Space and Enter must not click it too.
  if (e.code === 'Space' || (etatJeu.paused && e.code in FLECHES)) e.preventDefault();
  if (e.repeat) return;
  if (e.code === 'Escape' && etatJeu.paused && vueReglages()) pauseRetour();
  else if (e.code === 'Escape' || e.code === 'KeyP' || e.code === 'Space') togglePause();
  else if (etatJeu.paused) FLECHES[e.code]?.();
}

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

/** Keys, mouse and whatever takes the player's eyes off the game. Once. */
export function pauseInstalle(): void {
  const menu = document.getElementById('pause');
  menu?.addEventListener('focusin', choisit);
  menu?.addEventListener('click', (e) => {
    if (choisit(e)) pauseActivate();
  });
  window.addEventListener('keydown', touche);
  window.addEventListener('blur', quitteDesYeux);
  document.addEventListener('visibilitychange', () => {
    if (document.hidden) quitteDesYeux();
  });
}
