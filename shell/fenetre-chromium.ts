// The game's window where Electron's program can't be had: an app window of an installed
// Chromium. It asks for the game at an address that exists nowhere else; we answer from the game
// folder and let nothing else through, so the page is as closed in as under Electron.
import { readFile } from 'node:fs/promises';
import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import type { Navigateur } from './chromium';
import { assureDossierJoueur } from './dossier-joueur';
import { adresseDuJeu, repond, START_URL_CHROMIUM } from './fichiers';
import { type Fil, ouvreFil } from './fil-chromium';
import { type Gardees, gardeParties, repondParties } from './parties-rendues';
import {
  CSS_JOUEUR,
  OPTIONS_CARTE,
  OPTIONS_PARTIES,
  toucheDuNavigateur,
  toucheRefusee,
} from './regles';

export interface Requete {
  methode: string;
  adresse: string;
  /** It would put another page in place of this one. */
  navigation: boolean;
}

export interface Contenu {
  statut: number;
  type: string;
  corps: Buffer;
}

/** What a page of the game gets, whatever it asks for. */
export async function reponseALaPage(
  { methode, adresse, navigation }: Requete,
  racine: string,
  gardees: Gardees = new Map(),
): Promise<Contenu> {
  const refus = (statut: number, texte: string): Contenu => {
    return { statut, type: 'text/plain; charset=utf-8', corps: Buffer.from(texte) };
  };
  // An empty answer leaves the page where it is; an error would replace it.
  if (navigation && !adresseDuJeu(adresse)) return refus(204, '');
  const rendue = repondParties(adresse, racine, gardees);
  if (rendue) return { statut: 200, type: rendue.type, corps: Buffer.from(rendue.texte) };
  const r = repond(methode, adresse, racine);
  if (r.statut !== 200) return refus(r.statut, r.texte);
  return readFile(r.fichier).then(
    (corps) => ({ statut: 200, type: r.type, corps }),
    () => refus(404, 'Fichier illisible'),
  );
}

/** Keys, menu and style of the player's page. Runs in the page, so it may use its arguments only. */
function regleLaPage(
  css: string,
  refusee: typeof toucheRefusee,
  duNavigateur: typeof toucheDuNavigateur,
): void {
  const arrete = (e: Event) => {
    e.preventDefault();
    e.stopImmediatePropagation();
  };
  const frappe = (e: KeyboardEvent) => {
    const { key, shiftKey: shift, ctrlKey: control, metaKey: meta, altKey: alt } = e;
    const touche = { key, shift, control, meta, alt };
    const ecrit = e.target instanceof Element && e.target.matches('input, textarea');
    if (refusee(touche)) arrete(e);
    // The game hears it, the browser doesn't.
    else if (duNavigateur(touche, ecrit)) e.preventDefault();
  };
  addEventListener('keydown', frappe, true);
  addEventListener('keyup', frappe, true);
  // A file dropped on the window would take the game's place.
  for (const geste of ['contextmenu', 'dragover', 'drop']) addEventListener(geste, arrete, true);
  addEventListener('wheel', (e) => e.ctrlKey && e.preventDefault(), { passive: false });
  addEventListener('DOMContentLoaded', () => {
    const style = document.createElement('style');
    style.textContent = css;
    document.head.append(style);
  });
}

const OPTIONS = [
  `--app=${START_URL_CHROMIUM}`,
  '--window-size=1600,900',
  '--force-dark-mode',
  '--disable-background-networking',
  // A dialog that covers the window would hide the game, and the browser then cancels the dialog.
  '--disable-backgrounding-occluded-windows',
  // To a browser, a gamepad's button is no gesture that may start sounds.
  '--autoplay-policy=no-user-gesture-required',
  // Where no graphics card can draw, slowly is better than not at all.
  '--enable-unsafe-swiftshader',
  ...OPTIONS_CARTE,
  ...OPTIONS_PARTIES,
  // Nothing of the browser comes between the player and the game: no greeting, offer or question.
  '--no-first-run',
  '--no-default-browser-check',
  '--disable-search-engine-choice-screen',
  '--hide-crash-restore-bubble',
  '--disable-hang-monitor',
  '--disable-features=Translate',
  '--disable-extensions',
  '--disable-sync',
  '--password-store=basic',
  '--use-mock-keychain',
];

/** Opens the window and waits until the player closes it. False, and a message, when it can't. */
export async function joueDansChromium(
  { programme, magasin }: Navigateur,
  racine: string,
): Promise<boolean> {
  // A browser runs without its sandbox as root only, and complains of it unless it is a test.
  const root = process.getuid?.() === 0;
  const dossier = assureDossierJoueur(magasin);
  const gardees = gardeParties(magasin);
  const fil = ouvreFil(programme, [
    ...OPTIONS,
    `--user-data-dir=${dossier}`,
    ...(root ? ['--no-sandbox', '--test-type'] : []),
  ]);
  const repond = await metLeJeu(fil, racine, gardees);
  const { code, dit } = await fil.fin;
  if (!repond && code !== 0) {
    console.error(`La fenêtre n’a pas pu s’ouvrir avec ${programme}.\n${dit}`);
    return false;
  }
  // The browser that draws the game already was told to show its window.
  if (!repond) console.log('Crivane est déjà ouvert.');
  return true;
}

/**
 * Puts the game into the browser's first page. False when the browser ends before. `gardees`: what the
 * browser's store held before it started.
 */
export async function metLeJeu(
  fil: Fil,
  racine: string,
  gardees: Gardees = new Map(),
): Promise<boolean> {
  let jeu: { targetId: string; session: unknown } | undefined;
  fil.ecoute('Fetch.requestPaused', (demande) =>
    sert(fil, demande as unknown as Demande, racine, gardees),
  );
  fil.ecoute('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
    const { targetId, type } = targetInfo as { targetId: string; type: string };
    if (type !== 'page') return;
    if (!jeu) {
      jeu = { targetId, session: sessionId };
      prepare(fil, sessionId as string);
      return;
    }
    // Links open nothing; a second start of the game brings its window to the front.
    fil.demande('Target.closeTarget', { targetId });
    fil.demande('Target.activateTarget', { targetId: jeu.targetId });
  });
  fil.ecoute('Target.detachedFromTarget', ({ sessionId }) => {
    if (sessionId === jeu?.session) fil.demande('Browser.close');
  });
  await fil.demande('Fetch.enable');
  await fil.demande('Browser.setPermission', {
    permission: { name: 'fullscreen', allowWithoutGesture: true },
    setting: 'granted',
    origin: new URL(START_URL_CHROMIUM).origin,
  });
  const suit = { autoAttach: true, waitForDebuggerOnStart: true, flatten: true };
  return (await fil.demande('Target.setAutoAttach', suit)) !== null;
}

interface Demande {
  requestId: string;
  request: { method: string; url: string };
  resourceType: string;
}

/** Time after the last file of the game's start, in ms. */
const SERVI_MS = 2000;
let servi: NodeJS.Timeout | undefined;

/** Left to itself, the launcher would keep all files that it has served for as long as one plays. */
function oublieBientot(): void {
  clearTimeout(servi);
  servi = setTimeout(() => {
    setFlagsFromString('--expose-gc');
    runInNewContext('gc')();
  }, SERVI_MS);
  servi.unref();
}

async function sert(fil: Fil, demande: Demande, racine: string, gardees: Gardees): Promise<void> {
  const { requestId, request, resourceType } = demande;
  const navigation = resourceType === 'Document';
  const { statut, type, corps } = await reponseALaPage(
    { methode: request.method, adresse: request.url, navigation },
    racine,
    gardees,
  );
  fil.demande('Fetch.fulfillRequest', {
    requestId,
    responseCode: statut,
    responseHeaders: [{ name: 'content-type', value: type }],
    body: corps.toString('base64'),
  });
  oublieBientot();
}

async function prepare(fil: Fil, session: string): Promise<void> {
  const regles = [JSON.stringify(CSS_JOUEUR), toucheRefusee, toucheDuNavigateur];
  const source = `(${regleLaPage})(${regles.join(', ')})`;
  await fil.demande('Page.enable', {}, session);
  await fil.demande('Page.addScriptToEvaluateOnNewDocument', { source }, session);
  fil.demande('Runtime.runIfWaitingForDebugger', {}, session);
  // The browser may have looked for the game before we could answer.
  fil.demande('Page.navigate', { url: START_URL_CHROMIUM }, session);
}
