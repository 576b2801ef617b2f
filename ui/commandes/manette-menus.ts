// Gamepad in every screen but the title, and the buttons that act during play. The screen in
// front gets the presses.
import { etatJeu } from '../../commun/etat-jeu';
import { _raMove, closeRaceAgain, raceAgainActivate } from '../../modes/courses/dialogue-course';
import { _pdChMove, _pdChValide } from '../../modes/descentes/panneau-arrivee';
import { instantRestart, retourAleatoireDepuisArrivee } from '../../modes/descentes/relance';
import { closeSaves, savesActivate, savesDelete, savesNav } from '../ecrans/ecran-parties';
import { _pauseMoveH, _pauseMoveV } from '../ecrans/menu-pause';
import {
  _pauseAuto,
  _pauseNudge,
  pauseActivate,
  pauseRetour,
  togglePause,
} from '../ecrans/pause-actions';
import { _qcMove, closeQuitConfirm, quitConfirmActivate } from '../ecrans/quitter';
import { toggleFullscreen } from '../ecrans/reglages';
import { appuisMenus as mp } from './appuis';
import { etatManette } from './manette';
import { applyPadGlyphs } from './pad-glyphes';
import { _lacheLesTouches } from './touches';

export const reglages = {
  /** Unplugging the pad that is being read pauses the game. */
  ENABLE_PAUSE_MANETTE: true,
};

/** A window was already open at the previous image. */
let _menuModalPrev = false;

/** Once an image while a game is on, or while the saves screen is open. */
export function pollMenuPad(): void {
  if (!mp.lit()) return;
  // The press that opened a window must not confirm anything in it.
  const neuve = etatJeu._savesOpen && !_menuModalPrev;
  _menuModalPrev = etatJeu._savesOpen;
  if (neuve) return;
  if (!etatJeu._savesOpen && mp.presse('y')) toggleFullscreen();
  ecranDevant()();
}

function ecranDevant(): () => void {
  if (etatJeu._savesOpen) return parties;
  if (etatJeu.arriveeOuverte) return arrivee;
  if (etatJeu._raOpen) return question;
  if (etatJeu._quitConfirmOpen) return quitter;
  return jeu;
}

function jeu(): void {
  if (mp.presse('start')) togglePause();
  if (etatJeu.paused) pause();
  else if (mp.presse('b')) instantRestart();
}

/** -1, 0 or 1 along a pair of directions. */
function sens(moins: 'up' | 'left', plus: 'down' | 'right'): -1 | 0 | 1 {
  if (mp.presse(moins)) return -1;
  return mp.presse(plus) ? 1 : 0;
}

function parties(): void {
  const dy = sens('up', 'down');
  if (dy) savesNav(dy);
  if (mp.presse('a')) savesActivate();
  else if (mp.presse('x')) savesDelete();
  else if (mp.presse('b')) closeSaves();
}

function arrivee(): void {
  const dy = sens('up', 'down');
  const dx = sens('left', 'right');
  if (dy) _pdChMove(0, dy);
  if (dx) _pdChMove(dx, 0);
  if (mp.presse('a')) _pdChValide();
  else if (mp.presse('start')) retourAleatoireDepuisArrivee();
  else if (mp.presse('b')) instantRestart();
}

function question(): void {
  const dx = sens('left', 'right');
  const dy = sens('up', 'down');
  if (dx || dy) _raMove(dx, dy);
  if (mp.presse('a')) raceAgainActivate();
  else if (mp.presse('b')) closeRaceAgain();
}

function quitter(): void {
  const d = sens('left', 'right') || sens('up', 'down');
  if (d) _qcMove(d);
  if (mp.presse('a')) void quitConfirmActivate();
  else if (mp.presse('b')) closeQuitConfirm();
}

function pause(): void {
  const dy = sens('up', 'down');
  const dx = sens('left', 'right');
  if (dy) _pauseMoveV(dy);
  if (dx && !_pauseMoveH(dx)) _pauseNudge(dx);
  if (mp.presse('a')) pauseActivate();
  else if (mp.presse('b')) pauseRetour();
}

function perdue(e: GamepadEvent): void {
  applyPadGlyphs();
  if (!reglages.ENABLE_PAUSE_MANETTE || e.gamepad.index !== etatManette._padActifIdx) return;
  etatManette._padActifIdx = -1;
  _lacheLesTouches();
  _pauseAuto();
  console.log(`[pause] la manette lue (index ${e.gamepad.index}) s'est débranchée`);
}

export function manetteInstalle(): void {
  window.addEventListener('gamepadconnected', applyPadGlyphs);
  window.addEventListener('gamepaddisconnected', perdue);
  applyPadGlyphs();
}
