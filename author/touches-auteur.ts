// Keys that only authors have, and what their tools do in each image. Loaded in author mode only.
import { etatJeu } from '../commun/etat-jeu';
import { etatVue } from '../render/scene/scene';
import { _typingInField } from '../ui/commandes/touches';
import { boutonsAuteurInstalle } from './boutons-auteur';
import { curseursCamera } from './camera-curseurs';
import { _freeCamToggle, _freeCamUpdate, cameraLibreInstalle } from './camera-libre';
import { contexteConsole } from './contexte-console';
import { modeAuteurActif } from './mode-auteur';

const TOUCHES: Record<string, () => void> = {
  KeyC: curseursCamera,
  KeyK: _freeCamToggle,
  KeyV: () => {
    etatJeu.wideView = !etatJeu.wideView;
  },
};
/** Keys that steer the free camera: C sinks. */
const EN_VOL = new Set(['KeyC']);

function touche(e: KeyboardEvent): void {
  if (e.repeat || e.ctrlKey || e.metaKey || e.altKey || _typingInField(e)) return;
  const fait = TOUCHES[e.code];
  if (!fait || (etatJeu._freeCam && EN_VOL.has(e.code)) || !modeAuteurActif()) return;
  e.preventDefault();
  fait();
}

export function touchesAuteurInstalle(): void {
  addEventListener('keydown', touche, true);
  boutonsAuteurInstalle();
  if (etatVue.renderer) cameraLibreInstalle(etatVue.renderer.domElement);
  contexteConsole.chaqueImage({
    nom: 'auteur:camera-libre',
    si: () => etatJeu._freeCam,
    fait: _freeCamUpdate,
  });
}
