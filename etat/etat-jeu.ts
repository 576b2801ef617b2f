// Live state of the game's modes. Every folder reads it; only the folder that owns a field
// writes it.

import { duPas } from '../commun/essai';

export const etatJeu = duPas({
  /** The whole game stands: ground, decor and sled can be asked. Until then the title is all there is. */
  ready: false,
  /** A rider is on the mountain, paused or not. */
  playing: false,
  /** Written by `pausePose` alone. */
  paused: false,
  /** The arrival panel is up: the sled waits. */
  arriveeOuverte: false,
  /** Daylight instead of night. */
  ENABLE_MODE_JOUR: false,

  // Screens over the game, each written by the file that shows it.
  savesOpen: false,
  quitConfirmOpen: false,
  infoOpen: false,
  recordsOpen: false,
  customOpen: false,
  carteOpen: false,

  /** A question before a race or a descent. */
  raOpen: false,

  // The ink wipe that hides every move of the rider.
  inkBusy: false,
  /** The camera stays where it is until the wipe has covered the screen. */
  inkCameraFige: false,

  // Author tools that take the camera or stop the game.
  editMode: false,
  freeCam: false,
  posLugOpen: false,
  wideView: false,
  /** Simulation steps played for one: a fast-forward for testing. */
  simSteps: 1,
});

/**
 * What loads behind the title, as its button tells it: what is missing, and how much is there, 0 to 1.
 * `pose`: all decor stands.
 */
export const enChargement = { manque: 'Chargement', part: 0, pose: false };

let ouvre: () => void = () => {};

/** Settles once loading has ended; a Play pressed before that waits for it. */
export const finChargement: Promise<void> = new Promise((resolve) => {
  ouvre = resolve;
});

/** Marks the end of loading. Called once, by the start-up. */
export function finChargementOuvre(): void {
  etatJeu.ready = true;
  ouvre();
}
