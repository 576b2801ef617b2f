// Stars found, and the looks that they have unlocked. It lies over the pause menu and leaves it as
// it is.

import { type Ecran, joueTouche, type Touches } from '../../commandes/devant';
import { applyPadGlyphs } from '../../commandes/pad-glyphes';
import { element, image } from '../../commun/elements';
import { etatJeu } from '../../etat/etat-jeu';
import { type Apparence, NEON_PALETTE, neonUnlocked } from '../../modes/progres/apparence-luge';
import { apparencePortee, chooseNeon } from '../../modes/progres/choix-apparence';
import { CHASSE_TOTAL, etoilesAcquises, reglages } from '../../modes/progres/etoiles-trouvees';
import { chasseResume } from '../../modes/progres/hud-etoiles';
import { autoSaveLocal } from '../../modes/progres/parties';

const ICONES = './assets/img/Icn/';

/** Index of the selected tile. */
let _customSel = 0;

const panneau = (): HTMLElement | null => document.getElementById('customPanel');

/**
 * Without the panel nothing opens, since the flag alone would make this screen take keys with
 * nothing to see. The selection goes back to the first tile before the drawing, which reads it.
 */
export function customOuvre(): void {
  const boite = panneau();
  if (!boite) return;
  etatJeu.customOpen = true;
  _customSel = 0;
  boite.style.display = 'flex';
  renderPauseChasse();
  applyPadGlyphs();
}

/**
 * The flag is cleared even when the panel is missing, so the screen stops counting as open either
 * way.
 */
export function customFerme(): void {
  etatJeu.customOpen = false;
  const boite = panneau();
  if (boite) boite.style.display = 'none';
}

/** Draws stars and tiles anew. */
export function renderPauseChasse(): void {
  const boite = document.getElementById('pauseStars');
  if (boite) boite.hidden = !reglages.ENABLE_CHASSE;
  document.getElementById('pauseStarsTxt')?.replaceChildren(...chasseResume());
  // Each call builds new tiles and drops the old ones, so the selection lives in `_customSel` and
  // not in the elements.
  document
    .getElementById('pauseNeon')
    ?.replaceChildren(
      element(
        'div',
        'neonTitre',
        image(`${ICONES}Customisation.png`),
        'Apparence de la luge',
        suite(),
      ),
      element('div', 'neonTuiles', ...NEON_PALETTE.map(tuile)),
      element('div', 'aide', 'Valide pour mettre · revalide pour enlever'),
    );
}

/** How far the next look is. */
function suite(): HTMLElement {
  const n = etoilesAcquises();
  // Takes the first entry in palette order, which is the nearest look only while NEON_PALETTE
  // rises by `need`. A look whose `need` equals `n` counts as reached.
  const prochaine = NEON_PALETTE.find(({ need }) => need > n);
  const texte = prochaine
    ? `· ${n}/${CHASSE_TOTAL} étoiles · prochaine à ${prochaine.need}`
    : '· tout débloqué 🎉';
  return element('small', '', texte);
}

function tuile(apparence: Apparence, i: number): HTMLElement {
  const { key, name, col, need, img } = apparence;
  const ouverte = neonUnlocked(key);
  const portee = apparencePortee(apparence);
  const vignette = element('span', `neonVignette ${key}`);
  // The lock takes the place of the look's own picture, and below it the price in stars stands in
  // for the name.
  if (!ouverte) vignette.append(image(`${ICONES}lock.png`, 'verrouillé'));
  else if (img) vignette.append(image(img));
  const nom = ouverte ? `${name}${portee ? ' · activé' : ''}` : `${need} étoiles`;
  const el = element('button', 'pbtn pmini pneon', vignette, element('span', '', nom));
  el.dataset.neon = key;
  // Padding keeps the leading zeros of the number: 65416 gives "ff88", then "#00ff88". Unpadded,
  // "#ff88" would be read as a short colour with transparency.
  el.style.setProperty('--neon', `#${col.toString(16).padStart(6, '0')}`);
  el.classList.toggle('verrou', !ouverte);
  el.classList.toggle('porte', portee);
  el.classList.toggle('sel', i === _customSel);
  if (portee) el.append(image(`${ICONES}Check.png`));
  return el;
}

/** Selects the next (1) or previous (-1) tile, wrapping. */
export function customMove(d: number): void {
  const n = NEON_PALETTE.length;
  // Adding `n` keeps the remainder from going negative: with 5 tiles, -1 from tile 0 gives (0 - 1
  // + 5) % 5 = 4.
  _customSel = (_customSel + d + n) % n;
  renderPauseChasse();
}

/**
 * Keys, gamepad and mouse all end here. The choice comes first, so that the save and the drawing
 * take it in.
 */
function choisit(key: string): void {
  chooseNeon(key);
  // The look belongs to the game, which was saved when the pause began.
  autoSaveLocal();
  renderPauseChasse();
}

export function customActive(): void {
  choisit(NEON_PALETTE[_customSel].key);
}

const TOUCHES: Touches = {
  Escape: customFerme,
  Backspace: customFerme,
  ArrowLeft: () => customMove(-1),
  ArrowRight: () => customMove(1),
  Enter: customActive,
};

function clic(e: Event): void {
  const cible = e.target as Element;
  // A click may land on the picture or the text inside a tile, so the key is looked up from there
  // outwards.
  const neon = cible.closest<HTMLElement>('[data-neon]')?.dataset.neon;
  if (neon) choisit(neon);
  else if (cible === panneau() || cible.closest('#customClose')) customFerme();
}

export const ecranPersonnalisation: Ecran = {
  installe() {
    document.querySelector('#pause [data-act=custom]')?.addEventListener('click', customOuvre);
    panneau()?.addEventListener('click', clic);
  },
  ouvert: () => etatJeu.customOpen,
  touche: (e) => joueTouche(TOUCHES, e, true),
  manette(appuis) {
    // The tiles form a single list, so both axes step through it; left and right win when both are
    // pressed.
    const d = appuis.dx() || appuis.dy();
    if (d) customMove(d);
    if (appuis.presse('a')) customActive();
    else if (appuis.presse('b') || appuis.presse('start')) customFerme();
  },
};
