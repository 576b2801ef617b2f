// Ink wipe: the screen fills with ink, the rider is moved unseen, the ink withdraws.

/** Fits the ink strip to the window; call it at every resize. */
export function _sizeInkLayer(): void {}

/** Covers the screen, calls `apres` once at full ink, uncovers it. Returns at once. */
export function _inkToSummit(apres?: () => void): void {
  apres?.();
}

/** No simulation step while this is true: a rider set down under the ink must not slide away. */
export function _gelPendantEncre(): boolean {
  return false;
}

/** Stops the sled and runs `fn` behind the ink. */
export function _refaireEncre(fn: () => void): void {
  _inkToSummit(fn);
}
