// From the first script to the whole game. The title shows as soon as its picture is there, and lives;
// the ground and all that stands on it follow behind it. What is optional costs only itself when it
// fails; without ground or title there is no game.

import { clampv } from '../../commun/calcul';
import { crMsg, crMsgDit } from '../../commun/message';
import { consigneRecharge } from '../../commun/mode-auteur';
import { muet } from '../../commun/muet';
import { enChargement, etatJeu, finChargementOuvre } from '../../etat/etat-jeu';
import { placedObjs } from '../../etat/etat-objets';
import { encreDevoile } from '../../modes/descentes/encre';
import { etoilesReady } from '../../modes/progres/etoiles-placement';
import { reglages as brume } from '../../render/ciel/brume-vallee';
import { ocuCharge } from '../../render/ombres-cuites/ombres-carte';
import { otCharge0 } from '../../render/ombres-cuites/ombres-tuiles';
import { RIDER_CHOICE, riderPrefetchWait } from '../../ride/lugeur/lugeur';
import { formesLoad } from '../../terrain/formes/formes-relief';
import { montFondReady } from '../../terrain/hauteurs/mont-fond';
import { reliefPistesCuitHas } from '../../terrain/hauteurs/relief-pistes-cuit';
import { retoucheReady } from '../../terrain/hauteurs/retouche';
import { solHas, solReady } from '../../terrain/hauteurs/sol';
import { pgConstruit, tracesPosees } from '../../terrain/pistes/pistes-grille';
import { prepareLugeur } from '../../ui/ecrans/lancement';
import { setupTitle } from '../../ui/ecrans/titre';
import { foretReady } from '../../world/decor/foret-peinte';
import { bordVu } from '../../world/mobilier/mobilier-pistes';
import { chargeGlace } from '../../world/neige/glace';
import { chargeObjetsPoses } from '../../world/objets/objets-precharges';
import { demarreBoucle } from '../image/boucle-jeu';
import { construitDecor, prepareAspects } from './construction-decor';
import { build } from './construction-monde';
import { prepareShaders } from './prechauffe';

export const reglages = {
  /** Off, the loading screen fades away instead of giving way to ink. */
  ENABLE_INK_INTRO: true,
  /** Bare rock where the ground is too steep for snow. Off, nothing of it is loaded. */
  ENABLE_ROCHE_BORD: false,
};

/** Longest time in ms that loading may stand still behind the title. */
const ARRET_MS = 60_000;

/** Time that the page needs to draw itself; a timer, because a hidden window shows no images. */
const PEINTURE_MS = 30;
const peint = (): Promise<void> => new Promise((suite) => setTimeout(suite, PEINTURE_MS));

interface Chargement {
  nom: string;
  /** What the game does without it, for the console. */
  sans: string;
  charge: () => Promise<unknown>;
}

/** All that shapes the ground or keeps decor away: what is built reads it once, at its creation. */
const COUCHES: Chargement[] = [
  { nom: 'retouche', sans: 'relief sans retouche', charge: retoucheReady },
  { nom: 'sol', sans: 'sol cuit sans correction des pistes', charge: solReady },
  { nom: 'formes', sans: 'aucune forme posée', charge: formesLoad },
  { nom: 'montagnes', sans: 'horizon calculé', charge: montFondReady },
  { nom: 'forêt peinte', sans: 'aucun bois peint', charge: foretReady },
  { nom: 'pistes', sans: 'poudreuse partout', charge: pgConstruit },
  { nom: 'glace', sans: 'glace semée au hasard', charge: chargeGlace },
  { nom: 'étoiles', sans: 'étoiles semées au hasard', charge: etoilesReady },
  { nom: 'objets', sans: 'décor semé partout', charge: chargeObjetsPoses },
];

async function tente({ nom, sans, charge }: Chargement): Promise<void> {
  try {
    await charge();
  } catch (e) {
    console.warn(`[${nom}] non chargé : ${sans}`);
    muet(e, `chargement:${nom}`);
  }
}

/** Starts to fetch what the world is built from: it takes longer than all else. Never fails. */
export async function chargeCouches(): Promise<void> {
  await Promise.all(COUCHES.map(tente));
}

export function setLoadingProgress(p: number, quoi = ''): void {
  const part = clampv(Math.round(p), 0, 100);
  const barre = document.getElementById('loadingFill');
  const texte = document.getElementById('loadingPercent');
  if (barre) barre.style.width = `${part}%`;
  if (texte) texte.textContent = `${quoi}${part}\u00a0%`;
}

async function avance(p: number): Promise<void> {
  setLoadingProgress(p);
  await peint();
}

/** Uncovers the title, or the game with a mere fade. */
export function hideLoading(encre = reglages.ENABLE_INK_INTRO): void {
  const voile = document.getElementById('loadingOverlay');
  if (!voile) return;
  const cache = (): void => {
    voile.hidden = true;
  };
  if (encre && encreDevoile(cache)) {
    voile.classList.add('is-hidden');
    return;
  }
  voile.classList.add('is-hidden');
  setTimeout(cache, 480);
}

/** Loads what the settings in the code have switched on. */
async function reveille(): Promise<void> {
  try {
    if (reglages.ENABLE_ROCHE_BORD) {
      (await import('../../world/hors-jeu/roche-bord')).rocheBordPose();
    }
    if (brume.ENABLE_BRUME_COMBES) {
      (await import('../../render/hors-jeu/brume-combes')).brumeCombesPose();
    }
  } catch (e) {
    muet(e, 'demarrage:reveille');
  }
}

/** The title's picture, ready to be painted. */
async function imageTitre(): Promise<void> {
  const image = new Image();
  image.src = './assets/img/background-demarage.jpg';
  await image.decode().catch((e) => muet(e, 'titre:image'));
}

/** Share of the time behind the title that decor takes; the rest goes to the graphics card. */
const PART_DECOR = 0.6;

const INCOMPLETE = `La montagne n’a pas pu être chargée telle qu’elle est. ${consigneRecharge()} pour la retrouver.`;

/**
 * Is all there that races and their times were made for? The recipe's ground is not quite the same, and
 * a mountain without pistes or houses plays on, too.
 */
const entiere = (): boolean =>
  solHas() && reliefPistesCuitHas() && tracesPosees().length > 0 && placedObjs.length > 0;

/** The ground stands. */
let solPose = false;

async function sol(couches: Promise<void>): Promise<void> {
  enChargement.manque = 'Chargement de la montagne';
  await couches;
  // The card makes ready for what is sown last while the ground is built.
  await prepareAspects();
  void prepareShaders();
  if (!entiere()) {
    // The rider, who is ready sooner, may have had something to say.
    crMsg([crMsgDit(), INCOMPLETE].filter(Boolean).join('\n'), 12_000);
  }
  const debut = performance.now();
  build();
  performance.measure('build', { start: debut });
  solPose = true;
}

/** All that the title doesn't need. What may be drawn is drawn at once, while more of it is built. */
async function chargeDerriere(couches: Promise<void>, tuiles: Promise<boolean>): Promise<void> {
  const bord = bordVu();
  // The title shows first. Then the sky and the rider keep the card busy until the ground stands.
  await peint();
  void prepareShaders();
  const lugeur = prepareLugeur().then(() => void prepareShaders());
  await sol(couches);
  enChargement.manque = 'Pose du décor';
  if (!(await tuiles)) await ocuCharge();
  await reveille();
  await bord;
  await construitDecor(
    (part) => {
      enChargement.part = PART_DECOR * part;
    },
    () => void prepareShaders(),
  );
  await lugeur;
  enChargement.manque = 'Préparation des images';
  enChargement.pose = true;
  await prepareShaders((part) => {
    enChargement.part = PART_DECOR + (1 - PART_DECOR) * part;
  });
}

/** Fails once loading has stood still for so long that it never goes on. */
function arret(): Promise<never> {
  return new Promise((_, echec) => {
    let vu = -1;
    const veille = setInterval(() => {
      const { part, manque } = enChargement;
      if (part === vu) echec(new Error(`arrêt : ${manque}`));
      if (part === vu || etatJeu.ready) clearInterval(veille);
      vu = part;
    }, ARRET_MS);
  });
}

/** Starts the game, once per page. What it doesn't catch, the page's boot guard reports. */
export async function boot(couches: Promise<void>, moteurGPU: boolean): Promise<void> {
  const image = imageTitre();
  const tuiles = otCharge0();
  void riderPrefetchWait(RIDER_CHOICE);
  await avance(50);
  setupTitle();
  await image;
  await avance(100);
  hideLoading();
  demarreBoucle(moteurGPU);
  try {
    await Promise.race([chargeDerriere(couches, tuiles), arret()]);
  } catch (e) {
    muet(e, 'chargement');
    if (!solPose) {
      window.__crivaneBootGuard?.('Le jeu n’a pas réussi à se lancer.');
      return;
    }
    crMsg(
      `Le jeu n’a pas pu se charger en entier. ${consigneRecharge()} s’il y manque quelque chose.`,
      0,
    );
  }
  // Whatever else has failed, Play stops waiting.
  finChargementOuvre();
  // For tools that wait for the whole game.
  document.getElementById('title')?.classList.add('pret');
}
