// What the page's guard shows once the game can't go on. It lies over everything: keys and gamepad
// press its button, not the menu or the ride beneath. The loading screen that comes back over a game has
// none, and keeps them off the menu as well.
import { type Ecran, joueTouche, type Touches } from '../../commandes/devant';
import { etatJeu } from '../../etat/etat-jeu';

const panneau = (): HTMLElement | null => document.getElementById('loadingPanel');
const reessaie = (): void => panneau()?.querySelector('button')?.click();

const TOUCHES: Touches = { Enter: reessaie, Space: reessaie };

export const ecranPanne: Ecran = {
  ouvert: () =>
    (etatJeu.playing && !etatJeu.ready) || panneau()?.classList.contains('loadingFatal') === true,
  touche: (e) => joueTouche(TOUCHES, e),
  manette(appuis) {
    if (appuis.presse('a')) reessaie();
  },
};
