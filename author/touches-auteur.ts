// Keys that only authors have, and what their tools do in each image. Loaded in author mode only.

import { railSonFin, updateIceSound } from '../audio/boucles';
import { updateCarveSound } from '../audio/sons-luge';
import { typingInField } from '../commandes/touches';
import { crMsg } from '../commun/message';
import { modeAuteurActif, serveurLocal } from '../commun/mode-auteur';
import { etatJeu, finChargement } from '../etat/etat-jeu';
import { etatVue } from '../etat/etat-vue';
import { rimLuneMaj } from '../render/ciel/rim-lune';
import { etatEclairage } from '../render/lampes/eclairage';
import { flaquesLoinMaj } from '../render/lampes/flaques';
import { halosMaj } from '../render/lampes/halos';
import { repBadgeMaj } from '../ui/carte/reperes-jeu';
import { lumieresPosees } from '../world/mobilier/lumieres-posees';
import { bondsNote } from './bancs/journal-luge';
import { boutonsAuteurInstalle } from './boutons-auteur';
import { curseursCamera } from './camera-curseurs';
import { cameraLibreInstalle, freeCamToggle, freeCamUpdate } from './camera-libre';
import { contexteConsole } from './contexte-console';
import { panneauRapideDev } from './dev-panneau-rapide';
import { basculeHalo, haloMaj } from './halo-saut';
import { notePose } from './notes';
import {
  basculePanneau,
  boutonPanneau,
  carteRaccourcis,
  outilsHudInstalle,
  toggleHideUI,
} from './outils-hud';
import { plToggle } from './panneau-lugeur';
import { setupEditor } from './panneau-lumieres';
import { setupPalette } from './panneau-palette';
import { captureEcran } from './prises/captures';
import { figerGlace, sourisSuivie, sousLaSouris, vueAuteur } from './prises/inspection';
import { journalDemarrage } from './prises/journal-demarrage';
import { mouvementNote } from './prises/mouvement';
import { pinceauBascule, touchePinceau } from './prises/pinceau';
import { rjEchantillonne, rjSauve } from './prises/rejeu';
import { tracesDecorGarde } from './prises/traces-gardees';
import { setupSondeSol, verifSolCuit } from './sonde-sol-cuit';
import {
  accelere,
  casteursBascule,
  casteursSuivent,
  demande,
  mouvementMontre,
  photoNue,
} from './sondes-touches';

/**
 * Filled by `touchesAuteurInstalle`. The entry for C reads it through an arrow only when the key
 * is pressed, since it is still unset while `TOUCHES` is built.
 */
let camera: HTMLElement;

/** What each key does, as the card of shortcuts says it. */
const TOUCHES: Record<string, [effet: string, fait: () => void]> = {
  KeyK: ['Balade libre / god mode (rappuie pour sortir)', freeCamToggle],
  KeyG: ['Position lugeur (rappuie pour fermer)', plToggle],
  KeyV: [
    'Vue large',
    () => {
      // A plain switch. While it is on, `camAntMaj` aims for no tilt toward the relief.
      etatJeu.wideView = !etatJeu.wideView;
    },
  ],
  KeyC: ['Panneau camera', () => basculePanneau(camera)],
  KeyU: ["Masquer l'interface", toggleHideUI],
  KeyT: ['Ce qui est sous la souris', sousLaSouris],
  KeyH: ['Crêtes qui lancent, creux à pomper', basculeHalo],
  KeyY: ["Qui porte l'ombre des sapins et des pierres", casteursBascule],
  KeyB: ['Noter un défaut ici', notePose],
  KeyO: ['Pinceau de roche', () => void pinceauBascule()],
  KeyI: ["Ce que l'image dessine", () => void demande('dessin', '📊')],
  KeyE: [
    'Journal des images',
    () => crMsg('📈 __M.images(true), descends, puis __M.images()', 7000),
  ],
  KeyJ: ['À-coups de la dernière descente', () => void demande('descente', '🛷', 0)],
  KeyL: ["Ce qui tremble à l'écran", () => void demande('tremble', '👁️')],
  'Shift+KeyK': ["Horloge du jeu et de l'écran", () => void demande('horloge', '')],
  '+': ["Jeu plus rapide, jusqu'à 8 fois", () => accelere(1)],
  '-': ['Jeu moins rapide', () => accelere(-1)],
  F1: ['Cette carte', () => carteRaccourcis(raccourcis())],
  F2: ['Photo sans interface', photoNue],
  F4: ["Capture d'ecran (vers captures/, en local)", captureEcran],
  F5: ['Enregistrer la descente (json dans captures/)', () => void rjSauve()],
  F8: ['Garder ces traces dans le décor', () => void tracesDecorGarde()],
  'Shift+F8': ['Retirer les dernières traces gardées', () => void tracesDecorGarde(true)],
  F9: ['Réglages rapides', () => void panneauRapideDev()],
};
/** Keys of players that authors need too, and what P tells them. */
const AUSSI: readonly [touche: string, effet: string][] = [
  ['P', 'Pause, et régularité du lugeur'],
  ['N', 'Noms des carreaux'],
  ['R', 'Recommencer'],
  ['F', 'Plein ecran'],
];

/**
 * Built anew at each F1 from the same table that `touche` obeys, so the card can't drift from the
 * keys: 'KeyK' reads K, 'Shift+KeyK' reads Maj+K. The keys in `AUSSI` are only told here; other
 * code handles them.
 */
function raccourcis(): [touche: string, effet: string][] {
  const siennes = Object.entries(TOUCHES).map(([code, [effet]]): [string, string] => [
    code.replace('Key', '').replace('Shift', 'Maj'),
    effet,
  ]);
  return [...siennes, ...AUSSI];
}

/** Signs lie elsewhere on each keyboard, with Shift or without. */
const SIGNES: Record<string, string> = { '+': '+', '=': '+', '-': '-', _: '-' };

/** Keys that steer the free camera: C sinks. */
const EN_VOL = new Set(['KeyC']);

/**
 * Finds the entry for a key, the most precise first. Shift+K takes 'Shift+KeyK'; Shift+G has no
 * entry of its own and falls back to 'KeyG'. A sign goes by what it prints: '=' becomes '+'
 * through `SIGNES`, wherever it lies. Letters and function keys go by their place, `e.code`.
 */
function touche(e: KeyboardEvent): void {
  // Many entries are switches: a held key that repeats would flip them back and forth.
  if (e.repeat || e.altKey || typingInField(e)) return;
  // With Ctrl or Meta only the brush may answer. The return keeps Ctrl+C from also opening the
  // camera panel, and the browser keeps whatever the brush doesn't take.
  if (e.ctrlKey || e.metaKey) {
    if (modeAuteurActif() && touchePinceau(e)) e.preventDefault();
    return;
  }
  // Shift may be held for a boost.
  const fait = (e.shiftKey && TOUCHES[`Shift+${e.code}`]) || TOUCHES[SIGNES[e.key] ?? e.code];
  // Left before `preventDefault`, so that in flight C goes on untouched to what steers the camera.
  // The mode is asked at each press, because `dev` can change it while the page stays open.
  if (!fait || (etatJeu.freeCam && EN_VOL.has(e.code)) || !modeAuteurActif()) return;
  // Otherwise the browser would act too: F5 would reload the page instead of saving the run.
  e.preventDefault();
  fait[1]();
}

/** The pause takes P for itself as it is pressed. */
function relachee(e: KeyboardEvent): void {
  // `mouvementMontre` says nothing unless the game is paused, so the P that ends a pause shows no
  // figures when it is released.
  if (e.code === 'KeyP' && !e.ctrlKey && !typingInField(e) && modeAuteurActif()) {
    void mouvementMontre();
  }
}

/** Light that the game keeps up for its own camera: it stands still while an author's camera looks. */
function lumieresSuivent(): void {
  rimLuneMaj();
  // Placed lights are gone over only when the lighting is marked out of date; the three others
  // follow in each image.
  if (etatEclairage.perime) lumieresPosees();
  flaquesLoinMaj();
  halosMaj();
}

/** The game's lines stand still, and with them what ends the sounds of a sled that does. */
function lugeSeTait(dt: number): void {
  updateCarveSound(dt);
  updateIceSound();
  railSonFin();
}

/**
 * Needs `contexteConsole` filled beforehand, as `sondesAuteurPose` does, since each line below is
 * registered through it.
 */
export function touchesAuteurInstalle(): void {
  // The capture phase sees the key before listeners on the page's elements do. Nothing stops the
  // event, so they still receive it.
  addEventListener('keydown', touche, true);
  addEventListener('keyup', relachee);
  sourisSuivie();
  boutonsAuteurInstalle();
  outilsHudInstalle();
  // One panel serves both the button below and the C key.
  camera = curseursCamera();
  boutonPanneau(16, '🎥', 'Caméra (recul, FOV…)', 'Caméra', camera);
  setupEditor();
  setupPalette();
  // Without a renderer there is no canvas to listen on: the free camera isn't installed, the rest
  // is.
  if (etatVue.renderer) cameraLibreInstalle(etatVue.renderer.domElement);
  contexteConsole.chaqueImage({
    nom: 'auteur:camera-libre',
    si: () => etatJeu.freeCam,
    fait: freeCamUpdate,
  });
  // The game's own line stands still with the game.
  contexteConsole.chaqueImage({
    nom: 'auteur:repere',
    si: () => etatJeu.freeCam,
    fait: repBadgeMaj,
  });
  contexteConsole.chaqueImage({
    nom: 'auteur:casteurs',
    // `casteursSuivent` checks for itself whether the casters are shown, so flying alone doesn't
    // bring them up.
    si: () => etatJeu.freeCam,
    fait: casteursSuivent,
  });
  // False in free flight and while the rider's position panel is open. Lights and sounds below run
  // on its opposite, the journals on it, so a still sled adds nothing to them.
  const enJeu = (): boolean => !etatJeu.freeCam && !etatJeu.posLugOpen;
  contexteConsole.chaqueImage({
    nom: 'auteur:lumieres',
    si: () => !enJeu(),
    fait: lumieresSuivent,
  });
  contexteConsole.chaqueImage({
    nom: 'auteur:sons',
    si: () => !enJeu(),
    fait: lugeSeTait,
  });
  contexteConsole.chaqueImage({ nom: 'auteur:demarrage', si: enJeu, fait: journalDemarrage });
  // No condition: the halo is kept up in free flight too.
  contexteConsole.chaqueImage({ nom: 'auteur:halo', fait: haloMaj });
  contexteConsole.chaqueImage({
    nom: 'auteur:bonds',
    si: enJeu,
    // Reads the height anew in each image; passing the value itself would freeze the one at
    // install.
    fait: () => bondsNote(etatVue.rider.position.y),
  });
  contexteConsole.chaqueImage({ nom: 'auteur:mouvement', si: enJeu, fait: mouvementNote });
  if (serveurLocal()) {
    contexteConsole.chaqueImage({ nom: 'auteur:rejeu', fait: () => rjEchantillonne() });
  }
  // Reachable by name beside `__M`, without a key.
  Object.assign(globalThis, { __capture: captureEcran, figerGlace, _verifSolCuit: verifSolCuit });
  // Not awaited: `sondesAuteurPose` publishes `__M` only after this method returns, and needn't
  // wait for the loading to end. The author's view comes after the ground probe is set up.
  void finChargement.then(setupSondeSol).then(vueAuteur);
}
