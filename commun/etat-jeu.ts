// Live state of the game's modes. Every folder reads it; only the folder that owns a field
// writes it.

export const etatJeu = {
  /** The world stands: ground, decor and sled can be asked. */
  ready: false,
  /** A rider is on the mountain, paused or not. */
  playing: false,
  /** Written by `_pausePose` alone, which also stops the race clock. */
  paused: false,
  arriveeOuverte: false,
  _savesOpen: false,
  /** Loading has ended and the title may start a game. */
  _finChargement: false,
  /** Daylight instead of night. */
  ENABLE_MODE_JOUR: false,
};
