// The mouse pointer hides while the player rides and the mouse rests.
import { etatJeu } from '../../etat/etat-jeu';

export const reglages = { ENABLE_CURSOR_HIDE: true, CURSOR_HIDE_MS: 1600 };

let _cursorHideT: ReturnType<typeof setTimeout> | undefined;

/** Hides the pointer until the mouse moves. */
export function cachePointeur(): void {
  if (reglages.ENABLE_CURSOR_HIDE) document.body.classList.add('hideCursor');
}

function _cursorSeen(): void {
  document.body.classList.remove('hideCursor');
  clearTimeout(_cursorHideT);
  if (!etatJeu.playing || etatJeu.paused) return;
  _cursorHideT = setTimeout(() => {
    if (etatJeu.playing && !etatJeu.paused) cachePointeur();
  }, reglages.CURSOR_HIDE_MS);
}

export function pointeurInstalle(): void {
  window.addEventListener('mousemove', _cursorSeen, { passive: true });
}
