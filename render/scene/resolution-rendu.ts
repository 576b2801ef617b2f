// Share of the screen's pixels that is drawn: fewer pixels, same window, for small machines.
import { prefGet } from '../../commun/preferences';
import { etatVue } from '../../etat/etat-vue';

/** From the lightest to the prettiest. */
export const RES_ORDER: readonly number[] = [0.55, 0.7, 0.85, 1];

/** More pixels than this per layout pixel cost much and show little. */
const DPR_MAX = 2;
const ECHELLE_MIN = 0.4;

/** Index in `RES_ORDER` of the step nearest to `valeur`. */
export function indiceResolution(valeur: number): number {
  let i = 0;
  for (let k = 1; k < RES_ORDER.length; k++) {
    if (Math.abs(RES_ORDER[k] - valeur) < Math.abs(RES_ORDER[i] - valeur)) i = k;
  }
  return i;
}

/** The next lighter step; after the lightest, or from a value between steps, the full one. */
export function resolutionSuivante(valeur: number): number {
  const i = RES_ORDER.findIndex((pas) => Math.abs(pas - valeur) <= 0.02);
  return i > 0 ? RES_ORDER[i - 1] : 1;
}

/** Sizes the drawing for the window and for `RENDER_SCALE`. */
export function applyRenderScale(): void {
  const { renderer } = etatVue;
  if (!renderer) return;
  renderer.setPixelRatio(Math.min(window.devicePixelRatio, DPR_MAX) * etatVue.RENDER_SCALE);
  renderer.setSize(window.innerWidth, window.innerHeight);
}

function surFenetre(): void {
  const { camera } = etatVue;
  camera.aspect = window.innerWidth / window.innerHeight;
  camera.updateProjectionMatrix();
  applyRenderScale();
}

/** Takes the player's stored resolution and follows the window's size from now on. */
export function resolutionInstalle(): void {
  const voulue = prefGet('renderScale');
  if (typeof voulue === 'number' && voulue >= ECHELLE_MIN && voulue <= 1) {
    etatVue.RENDER_SCALE = voulue;
  }
  window.addEventListener('resize', surFenetre);
  surFenetre();
}
