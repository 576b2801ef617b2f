// Saved games: writes the one being played, resumes another.
import type { Partie } from './sauvegarde-locale';
import type { TempsSlot } from './temps';

export const etatParties = {
  /** A game begins or is resumed from the title: its first run starts without progress. */
  _partieNeuve: false,
  /** Identity of the game being played, null until it is first written. */
  _resumeId: null as number | null,
  /** Game chosen on the title screen; the next reset of the run applies it. */
  _pendingResume: null as Partie | null,
  /** Nothing has changed since the last save on request. */
  _gameSaved: false,
};

/** What saves need from the title screen. */
export interface ContexteParties {
  _refreshTitleContinue(): void;
}

export function partiesInstalle(_ctx: ContexteParties): void {}

/** The saved games; none when they can't be read. */
export function getSaves(): Partie[] {
  return [];
}

/** Stores the list; false, and a message, when it can't. */
export function setSaves(_parties: Partie[]): boolean {
  return false;
}

/** "Continuer ma partie" has something to continue. */
export function _canContinue(): boolean {
  return getSaves().length > 0;
}

/** Saves on request, without a word on success; false when it failed. */
export async function saveGame(): Promise<boolean> {
  return false;
}

/** `saveGame` with its success message. */
export async function _sauveEtConfirme(): Promise<boolean> {
  return saveGame();
}

/** Saves in passing: at a pause, an arrival, a record. Never fails outward. */
export function autoSaveLocal(): void {}

/** Makes a saved game the one being played. */
export function applyResume(_partie: Partie): void {}

/** Stores the best times and refreshes the saved game; call it after each change of them. */
export function _tempsEcrit(): void {}

/** Replaces the best times by those of a saved game, or by none. */
export function tempsCharge(_temps?: TempsSlot): void {}

/** Draws the save button of the pause menu. */
export function _refreshSaveBtns(): void {}
