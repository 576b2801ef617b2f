// The row of round buttons at the bottom left that only authors see.

import { modeAuteurActif } from '../commun/mode-auteur';
import { etatJeu } from '../etat/etat-jeu';
import { appliqueModeJour } from '../render/ciel/mode-jour';
import { MODE_REPERES, reperesBascule } from '../ui/carte/reperes-jeu';
import { contexteConsole } from './contexte-console';
import { feuille } from './panneau';

export const reglages = {
  /** The mountain's editor has its button among the others. */
  ENABLE_EDITEUR: false,
};

const STYLE = `.boutonAuteur {
  position: fixed; bottom: 16px; z-index: 560; width: 50px; height: 50px; padding: 0; border: 0;
  border-radius: 50%; background: #120e22d9; color: #fff; font-size: 22px; cursor: pointer;
  box-shadow: 0 2px 10px #0008;
}
.boutonAuteur.hudActive { box-shadow: 0 0 0 3px #ffdf9e; }`;

const _devBtns: HTMLButtonElement[] = [];

/** Shows the buttons while author mode is on. To be called when its switch has changed. */
export function applyDevUI(): void {
  const ouvert = modeAuteurActif();
  for (const bouton of _devBtns) bouton.hidden = !ouvert;
}

function nomme(bouton: HTMLElement, icone: string, titre: string, nom: string): void {
  bouton.textContent = icone;
  bouton.title = titre;
  bouton.ariaLabel = nom;
}

/** Adds a button, `gauche` pixels from the left. The class `hudActive` rings it in gold. */
export function devBtn(
  gauche: number,
  icone: string,
  titre: string,
  nom: string,
  clic: (bouton: HTMLButtonElement) => void,
): HTMLButtonElement {
  if (!_devBtns.length) feuille(STYLE);
  const bouton = document.createElement('button');
  bouton.type = 'button';
  bouton.className = 'boutonAuteur';
  bouton.style.left = `${gauche}px`;
  nomme(bouton, icone, titre, nom);
  bouton.addEventListener('click', () => {
    clic(bouton);
    // Space and Enter belong to the game again.
    bouton.blur();
  });
  _devBtns.push(bouton);
  applyDevUI();
  document.body.append(bouton);
  return bouton;
}

/** What the day button shows; day also comes from the console and from the player's choice. */
let jourMontre: boolean | null = null;

function _jourBoutonMaj(bouton: HTMLElement): void {
  const { ENABLE_MODE_JOUR: jour } = etatJeu;
  if (jour === jourMontre) return;
  jourMontre = jour;
  const titre = jour ? 'Activer la nuit' : 'Activer le jour';
  nomme(bouton, jour ? '🌙' : '☀️', titre, titre);
  bouton.ariaPressed = `${jour}`;
  bouton.classList.toggle('hudActive', jour);
}

async function basculeEditeur(bouton: HTMLElement): Promise<void> {
  (await import('./editeur/editeur')).editeurBascule(bouton);
}

/** The buttons that open no panel. */
export function boutonsAuteurInstalle(): void {
  if (reglages.ENABLE_EDITEUR) {
    devBtn(196, '🛠', 'Éditeur de montagne (E)', 'Éditeur de montagne', basculeEditeur);
  }
  const titre = 'Repères de la montagne (N) — les carreaux nommés A1, B2…';
  const reperes = devBtn(316, '🔤', titre, 'Repères de la montagne', reperesBascule);
  const jour = devBtn(376, '', '', '', () => appliqueModeJour(!etatJeu.ENABLE_MODE_JOUR));
  jour.id = 'auteurJour';
  _jourBoutonMaj(jour);
  contexteConsole.chaqueImage({
    nom: 'auteur:boutons',
    fait() {
      _jourBoutonMaj(jour);
      // Key N and the gamepad switch the squares too.
      reperes.classList.toggle('hudActive', MODE_REPERES);
    },
  });
}
