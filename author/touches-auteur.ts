// Keys that only authors have, and what their tools do in each image. Loaded in author mode only.
import { etatJeu } from '../commun/etat-jeu';
import { etatVue } from '../render/scene/scene';
import { _typingInField } from '../ui/commandes/touches';
import { curseursCamera } from './camera-curseurs';
import { _freeCamToggle, _freeCamUpdate, cameraLibreInstalle } from './camera-libre';
import { contexteConsole } from './contexte-console';

const TOUCHES: Record<string, () => void> = {
  KeyC: curseursCamera,
  KeyK: _freeCamToggle,
  KeyV: () => {
    etatJeu.wideView = !etatJeu.wideView;
  },
};
/** In the free camera C sinks: only its own key acts. */
const EN_VOL = new Set(['KeyK']);

function touche(e: KeyboardEvent): void {
  if (e.repeat || e.ctrlKey || e.metaKey || e.altKey || _typingInField(e)) return;
  if (!etatJeu._freeCam || EN_VOL.has(e.code)) TOUCHES[e.code]?.();
}

export function touchesAuteurInstalle(): void {
  addEventListener('keydown', touche, true);
  if (etatVue.renderer) cameraLibreInstalle(etatVue.renderer.domElement);
  contexteConsole.chaqueImage({
    nom: 'auteur:camera-libre',
    si: () => etatJeu._freeCam,
    fait: _freeCamUpdate,
  });
}
