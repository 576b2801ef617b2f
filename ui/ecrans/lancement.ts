// The only way into play. It waits for the end of loading, tells meanwhile what is missing, then hands
// the screen over from the title to the game.
import { applyAudioGate, CRIS, loadBuf } from '../../audio/audio-jeu';
import { sledOut } from '../../audio/bus-luge';
import { startCarveSound } from '../../audio/sons-luge';
import { startAmbience } from '../../audio/vent-nuit';
import { introArme, introJoue } from '../../camera/camera-suivi';
import { crMsg, crMsgCache, crMsgDit } from '../../commun/message';
import { muet } from '../../commun/muet';
import { enChargement, etatJeu, finChargement } from '../../etat/etat-jeu';
import { pausePose } from '../../etat/pause-etat';
import { resetRun } from '../../modes/descentes/relance';
import { applyNeonChoice } from '../../modes/progres/choix-apparence';
import { etatParties } from '../../modes/progres/parties';
import type { Partie } from '../../modes/progres/sauvegarde-locale';
import { buildHeadlight } from '../../render/lampes/phare';
import { SONS_CHOC } from '../../ride/chocs/choc';
import {
  buildRider,
  RIDER_CHOICE,
  riderPrefetchDone,
  riderPrefetchWait,
} from '../../ride/lugeur/lugeur';
import { SON_BLOCS_NEIGE } from '../../world/avalanches/avalanches';
import { renderPause } from './menu-pause';
import { cachePointeur } from './pointeur';
import { enterFullscreenOnPlay } from './reglages';

/** Longest wait for the rider's model files; past it a silhouette rides. */
const RIDER_WAIT_MS = 8000;

/** Each is heard the moment something happens: fetched only then, it would be late. */
const SONS_SUBITS = [...Object.values(SONS_CHOC), ...Object.values(CRIS), SON_BLOCS_NEIGE];

/** Time to show on the button what is missing, before anything holds the page up. */
const DIRE_MS = 200;

/** Whoever has waited for so long is told that it goes on. */
const LONG_MS = 12_000;
const LONG = 'C’est long, mais ça avance.';

export interface ContexteLancement {
  /** Draws what has come since the warm-up behind the title. */
  prepareShaders(): Promise<void>;
}

export const etatLancement = {
  /** From the press that starts a game until the title has gone. */
  playPending: false,
  /** Milliseconds of each stage of the last start, for authors: a new record each time. */
  etapes: null as Record<string, number> | null,
};

let ctx: ContexteLancement = { prepareShaders: async () => {} };
let lugeur: Promise<void> | null = null;

export function lancementInstalle(contexte: ContexteLancement): void {
  ctx = contexte;
}

/** Starts a new game, or resumes `partie`. While a game is starting it changes nothing. */
export function titlePlayResume(partie: Partie | null): void {
  if (etatLancement.playPending) return;
  etatParties.partieNeuve = true;
  etatParties.pendingResume = partie;
  etatParties.resumeId = partie?.id ?? null;
  void play();
}

/** Starts the game chosen on the title as soon as everything it needs is there. */
export async function play(): Promise<void> {
  if (etatLancement.playPending) return;
  etatLancement.playPending = true;
  enterFullscreenOnPlay();
  try {
    if (!etatJeu.ready) {
      setTimeout(prepareSon, DIRE_MS);
      await patiente(finChargement, resteACharger);
    }
    await attendLugeur();
    const jeu = playNow();
    await patiente(jeu, () => 'La montagne arrive…');
    await jeu;
  } catch (e) {
    muet(e, 'lancement');
    revientAuTitre();
    crMsg('La partie n’a pas pu démarrer. Réessaie.');
  } finally {
    etatLancement.playPending = false;
  }
}

/** The echoes of the sled's sounds hold the page up for a moment: best while one waits all the same. */
function prepareSon(): void {
  try {
    sledOut();
  } catch (e) {
    muet(e, 'son:preparation');
  }
}

const resteACharger = (): string =>
  `${enChargement.manque}… ${Math.floor(100 * enChargement.part)}\u00a0%`;

/** Waits, and tells what for: on the button that was pressed, or below the list of saved games. */
async function patiente(fini: Promise<unknown>, quoi: () => string): Promise<void> {
  const id = etatParties.pendingResume ? 'titleContinue' : 'titlePlay';
  const bouton = document.getElementById(id);
  const libelle = bouton?.textContent ?? '';
  const debut = performance.now();
  const cache = bouton?.offsetParent === null;
  let dit = '';
  // What has failed meanwhile is told in the same box, and says more than how far the rest is.
  const autreDit = (): boolean => !['', dit].includes(crMsgDit());
  const ecrit = (): void => {
    const texte = quoi();
    if (bouton) bouton.textContent = texte;
    const long = performance.now() - debut > LONG_MS ? LONG : '';
    const message = cache ? `${texte}\n${long}`.trim() : long;
    if (message === dit || autreDit()) return;
    crMsg(message, 0);
    dit = message;
  };
  ecrit();
  bouton?.classList.add('attend');
  const suivi = setInterval(ecrit, 200);
  try {
    await fini;
  } catch (e) {
    muet(e, 'lancement:attente');
  } finally {
    clearInterval(suivi);
    if (dit && !autreDit()) crMsgCache();
    if (bouton) bouton.textContent = libelle;
    bouton?.classList.remove('attend');
  }
}

async function attendLugeur(): Promise<void> {
  if (riderPrefetchDone(RIDER_CHOICE)) return;
  const trop = new Promise((suite) => setTimeout(suite, RIDER_WAIT_MS));
  const fichiers = Promise.race([riderPrefetchWait(RIDER_CHOICE), trop]);
  await patiente(fichiers, () => 'Chargement du personnage…');
}

async function construitLugeur(): Promise<void> {
  buildHeadlight();
  await buildRider();
  applyNeonChoice();
}

/** Builds the rider and his headlight, once. Never fails: whoever starts a game would fail each time. */
export function prepareLugeur(): Promise<void> {
  lugeur ??= construitLugeur().catch((e) => muet(e, 'lancement:lugeur'));
  return lugeur;
}

/** Enters play. The title stays up until the first image of the game stands behind it. */
export async function playNow(): Promise<void> {
  const etapes: Record<string, number> = {};
  const debut = performance.now();
  const note = (etape: string, depuis: number): void => {
    etapes[etape] = Math.round(performance.now() - depuis);
  };
  cachePointeur();
  await peint();
  const construit = prepareLugeur();
  // With his files at hand he stands in a moment, and his shaders are compiled with the rest.
  if (riderPrefetchDone(RIDER_CHOICE)) await construit;
  note('lugeur', debut);
  const nuanceurs = performance.now();
  await ctx.prepareShaders();
  note('nuanceurs', nuanceurs);
  startAmbience();
  startCarveSound();
  for (const son of SONS_SUBITS) void loadBuf(son);
  montreHud(true);
  etatJeu.playing = true;
  const remise = performance.now();
  resetRun();
  note('resetRun', remise);
  applyAudioGate();
  introArme();
  await imageSuivante();
  await imageSuivante();
  montreTitre(false);
  introJoue();
  note('total', debut);
  etatLancement.etapes = etapes;
}

/** Lets the page show what it says, before the first image of a game holds it up for long. */
async function peint(): Promise<void> {
  // In short steps: a clock moved by hand holds back whatever waits for as long as an image.
  for (let n = 0; n < 4; n++) await new Promise((suite) => setTimeout(suite, 12));
}

function imageSuivante(): Promise<unknown> {
  return new Promise((suite) => requestAnimationFrame(suite));
}

function montreHud(on: boolean): void {
  for (const id of ['gauges', 'progressBarWrap', 'radar']) {
    const el = document.getElementById(id);
    if (el) el.hidden = !on;
  }
}

function montreTitre(on: boolean): void {
  const titre = document.getElementById('title');
  if (titre) titre.style.display = on ? 'flex' : 'none';
}

/** The game is over or never began: the title is up, alone, and works. */
export function revientAuTitre(): void {
  pausePose(false);
  etatJeu.playing = false;
  renderPause();
  document.body.classList.remove('hideCursor');
  montreHud(false);
  montreTitre(true);
}
