// Live shadows for a machine that began without them: every material is compiled anew, so the game
// stands still behind the loading screen meanwhile.
import { etatJeu } from '../../etat/etat-jeu';
import { hideLoading, setLoadingProgress } from './demarrage';
import { _prepareShaders, oublieDessines } from './prechauffe';

/** To be called when lights begin to cast. Never fails. */
export async function prepareOmbres(): Promise<void> {
  // Before the end of loading nothing has been drawn for good.
  oublieDessines();
  if (!etatJeu.ready) return;
  etatJeu.ready = false;
  const avance = (part: number): void => setLoadingProgress(100 * part, 'Préparation des ombres… ');
  avance(0);
  const voile = document.getElementById('loadingOverlay');
  voile?.classList.remove('is-hidden');
  if (voile) voile.hidden = false;
  await _prepareShaders(avance);
  hideLoading(false);
  etatJeu.ready = true;
}
