// Panels and their round buttons, of which one is open at a time; the hidden interface (U); the card
// of shortcuts (F1).
import { devBtn } from './boutons-auteur';
import { ajoute, feuille } from './panneau';

const CACHE = 'sansInterface';
/** What stays is the picture, with its frost and its blur, and what authors work with. */
const STYLE = `body.${CACHE} > :not(canvas, #frostFx, #speedblur, #title, #loadingOverlay, .hudPanel, .lil-root, #masqueInterface) {
  display: none !important;
}
/* Lines of figures. The game's own messages of several lines have a picture. */
.crMsg:not([data-lignes="1"], :has(img)) {
  max-width: 92vw; font: 14px/1.5 system-ui, Symboles, sans-serif; letter-spacing: 0;
  text-align: left; text-transform: none; text-wrap: wrap;
}
#masqueInterface.hudActive { box-shadow: 0 0 0 3px #ffdf9ed9; }
#carteRaccourcis {
  position: fixed; right: 16px; bottom: 16px; z-index: 561; width: 400px; padding: 14px;
  max-height: calc(100vh - 32px); overflow: auto;
  border-radius: 12px; background: #120e22e6; color: #fff; font-size: 13px; line-height: 1.3;
}
#carteRaccourcis h4 { margin: 8px 0 2px; }
#carteRaccourcis div:has(kbd) { padding-left: 60px; text-indent: -60px; }
#carteRaccourcis kbd { display: inline-block; width: 56px; color: #ffdf9e; text-indent: 0; }`;

interface Paire {
  button: HTMLElement;
  panel: HTMLElement;
}

export const hudPanelBtns: Paire[] = [];

/** Closes every panel but `garde`. */
export function closeHudPanelsExcept(garde?: HTMLElement): void {
  for (const panneau of document.querySelectorAll<HTMLElement>('.hudPanel')) {
    if (panneau !== garde) panneau.hidden = true;
  }
}

/** Rings the buttons whose panel is open. */
export function syncHudRings(): void {
  for (const { button, panel } of hudPanelBtns) button.classList.toggle('hudActive', !panel.hidden);
}

export function basculePanneau(panneau: HTMLElement): void {
  const ouvre = panneau.hidden;
  closeHudPanelsExcept(panneau);
  panneau.hidden = !ouvre;
  syncHudRings();
}

/** Adds the button of a panel, `gauche` pixels from the left. */
export function boutonPanneau(
  gauche: number,
  icone: string,
  titre: string,
  nom: string,
  panel: HTMLElement,
): void {
  const button = devBtn(gauche, icone, titre, nom, () => basculePanneau(panel));
  hudPanelBtns.push({ button, panel });
}

let oeil: HTMLButtonElement | null = null;

export const uiHidden = (): boolean => document.body.classList.contains(CACHE);

/** Hides the whole interface, or shows it again. */
export function toggleHideUI(): void {
  const cache = document.body.classList.toggle(CACHE);
  if (!oeil) return;
  oeil.classList.toggle('hudActive', cache);
  oeil.title = cache ? "Réafficher toute l'interface (U)" : "Masquer l'interface (U)";
}

type Raccourcis = readonly [touche: string, effet: string][];

const MANETTE: Raccourcis = [
  ['L3', '(clic stick gauche) Balade libre (rappuie pour sortir)'],
  ['RB', 'Boost GO'],
  ['Y, △', 'Plein ecran'],
  ['Start', 'Pause'],
];
const EN_BALADE = {
  CLAVIER: 'En balade : ZQSD/WASD + souris · Espace/C monter/descendre · Maj = plus vite',
  MANETTE: 'En balade : sticks · RT/LT monter/descendre · A = plus vite',
};

let carte: HTMLElement | null = null;

/** Shows or hides the card of shortcuts. */
export function carteRaccourcis(clavier: Raccourcis): void {
  if (carte) {
    carte.hidden = !carte.hidden;
    return;
  }
  carte = ajoute(document.body, 'div', { id: 'carteRaccourcis' });
  ajoute(carte, 'b', { textContent: 'Raccourcis' });
  for (const [titre, touches] of [
    ['CLAVIER', clavier],
    ['MANETTE', MANETTE],
  ] as const) {
    ajoute(carte, 'h4', { textContent: titre });
    for (const [touche, effet] of touches) {
      const ligne = ajoute(carte, 'div');
      ajoute(ligne, 'kbd', { textContent: touche });
      ligne.append(` ${effet}`);
    }
    ajoute(carte, 'div', { textContent: EN_BALADE[titre] });
  }
}

export function outilsHudInstalle(): void {
  feuille(STYLE);
  oeil = devBtn(136, '👁', "Masquer l'interface (U)", "Masquer l'interface", toggleHideUI);
  oeil.id = 'masqueInterface';
}
