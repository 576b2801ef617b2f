// The one listener of keys. The screen in front comes first; what it leaves may act at once, and
// is noted as held.
import { introAbrege } from '../../camera/camera-suivi';
import { ecranDevant } from '../../commandes/devant';
import { keys, toucheLachee, typingInField } from '../../commandes/touches';
import { etatJeu } from '../../etat/etat-jeu';
import { instantRestart } from '../../modes/descentes/relance';
import { reperesBascule } from '../carte/reperes-jeu';
import { toggleFullscreen } from './reglages';

const RACCOURCIS: Record<string, () => void> = {
  KeyR: instantRestart,
  KeyF: toggleFullscreen,
  KeyN: reperesBascule,
};

function touche(e: KeyboardEvent): void {
  // An author poses the rider with them.
  if (etatJeu.posLugOpen && e.code.startsWith('Arrow')) return;
  // Enter may still be held from the title.
  if (!e.repeat) introAbrege();
  // Asked once: the key that closes a screen must not reach what is beneath.
  const devant = etatJeu.freeCam ? undefined : ecranDevant();
  if (typingInField(e) && !devant?.ecritAussi) return;
  if (devant?.touche?.(e)) {
    // A button that the mouse has pressed keeps the focus: Space and Enter must not click it too.
    e.preventDefault();
    e.stopImmediatePropagation();
    return;
  }
  keys[e.code] = true;
  if (e.repeat || e.ctrlKey || e.metaKey || e.altKey) return;
  // The free camera flies by the other keys, and looks for squares too.
  if (!etatJeu.freeCam || e.code === 'KeyN') RACCOURCIS[e.code]?.();
}

export function raccourcisInstalle(): void {
  // In the capture phase: before any field or button.
  window.addEventListener('keydown', touche, true);
  window.addEventListener('keyup', toucheLachee);
}
