// Live shadows for a machine that began without them: every material is compiled anew, so the game
// stands still behind the loading screen meanwhile.
import { enChargement, etatJeu } from '../../etat/etat-jeu';
import { etatVue } from '../../etat/etat-vue';
import { hideLoading, setLoadingProgress } from './demarrage';
import { oublieDessines, prepareShaders } from './prechauffe';

/** Until the page has shown what it says. */
function peint(): Promise<unknown> {
  return new Promise((suite) => requestAnimationFrame(() => setTimeout(suite)));
}

/** To be called when lights begin to cast. Never fails. */
export async function prepareOmbres(): Promise<void> {
  // Before the end of loading nothing has been drawn for good.
  oublieDessines();
  if (!etatJeu.ready) return;
  etatJeu.ready = false;
  // An image of the game would have all of it compiled at once, before the page could say why it waits.
  enChargement.pose = false;
  if (etatVue.renderer) etatVue.renderer.domElement.hidden = true;
  const avance = (part: number): void => setLoadingProgress(100 * part, 'Préparation des ombres… ');
  avance(0);
  const voile = document.getElementById('loadingOverlay');
  voile?.classList.remove('is-hidden');
  if (voile) voile.hidden = false;
  await peint();
  await prepareShaders(avance);
  hideLoading(false);
  enChargement.pose = true;
  etatJeu.ready = true;
}
