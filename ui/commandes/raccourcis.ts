// Keys that act once, during play and on the title.
import { introAbrege } from '../../camera/camera-suivi';
import { instantRestart } from '../../modes/descentes/relance';
import { toggleFullscreen } from '../ecrans/reglages';
import { _typingInField, keys, toucheLachee } from './touches';

const RACCOURCIS: Record<string, () => void> = {
  KeyR: instantRestart,
  KeyF: toggleFullscreen,
};

/** Notes the held key, then does what it does once. */
function touche(e: KeyboardEvent): void {
  // Enter may still be held from the title.
  if (!e.repeat) introAbrege();
  if (_typingInField(e)) return;
  keys[e.code] = true;
  if (e.repeat || e.ctrlKey || e.metaKey || e.altKey) return;
  RACCOURCIS[e.code]?.();
}

export function raccourcisInstalle(): void {
  window.addEventListener('keydown', touche);
  window.addEventListener('keyup', toucheLachee);
}
