// The loading screen when it comes back over a game: while shadows are prepared, or for good after a
// failure. What lies beneath neither hears nor answers.
import { type Ecran, joueTouche, type Touches } from '../../commandes/devant';
import { etatJeu } from '../../etat/etat-jeu';

const voile = (): HTMLElement | null => document.getElementById('loadingOverlay');

/** The player's window offers to try again after a failure. */
const reessaie = (): void => voile()?.querySelector('button')?.click();

const TOUCHES: Touches = { Enter: reessaie, Space: reessaie };

export const ecranChargement: Ecran = {
  ouvert() {
    const v = voile();
    return !!v && !v.hidden && (etatJeu.playing || v.querySelector('.loadingFatal') !== null);
  },
  touche: (e) => joueTouche(TOUCHES, e),
  manette(appuis) {
    if (appuis.presse('a')) reessaie();
  },
};
