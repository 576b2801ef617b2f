// The game's window where Electron's program can't be had: an app window of an installed
// Chromium. It asks for the game at an address that exists nowhere else; a route answers from
// the game folder and lets nothing else through, so the page is as closed in as under Electron.
import { readFileSync } from 'node:fs';
import { type BrowserContext, chromium } from 'playwright-core';
import { dossierJoueur } from './dossier-joueur';
import { adresseDuJeu, repond, START_URL_CHROMIUM } from './fichiers';
import { CSS_JOUEUR, toucheRefusee } from './regles';

/** Answers every request of the context from the game folder. */
export async function sertLeJeu(contexte: BrowserContext, racine: string): Promise<void> {
  await contexte.route('**/*', (route) => {
    const requete = route.request();
    // An empty answer leaves the page where it is; an error would replace it.
    if (requete.isNavigationRequest() && !adresseDuJeu(requete.url())) {
      return route.fulfill({ status: 204 });
    }
    const r = repond(requete.method(), requete.url(), racine);
    if (r.statut !== 200) {
      const contentType = 'text/plain; charset=utf-8';
      return route.fulfill({ status: r.statut, contentType, body: r.texte });
    }
    return route.fulfill({ status: 200, contentType: r.type, body: readFileSync(r.fichier) });
  });
}

/** Keys, menu and style of the player's page. Runs in the page, so it may use its arguments only. */
function regleLaPage(css: string, refusee: typeof toucheRefusee): void {
  const arrete = (e: Event) => {
    e.preventDefault();
    e.stopImmediatePropagation();
  };
  const frappe = (e: KeyboardEvent) => {
    const { key, shiftKey: shift, ctrlKey: control, metaKey: meta } = e;
    if (refusee({ key, shift, control, meta })) arrete(e);
  };
  addEventListener('keydown', frappe, true);
  addEventListener('keyup', frappe, true);
  addEventListener('contextmenu', arrete, true);
  addEventListener('DOMContentLoaded', () => {
    const style = document.createElement('style');
    style.textContent = css;
    document.head.append(style);
  });
}

/** Null when the game is open already: its browser then opens the new window itself. */
async function ouvre(navigateur: string): Promise<BrowserContext | null> {
  // A browser runs without its sandbox as root only, and complains of it unless it is a test.
  const root = process.getuid?.() === 0;
  try {
    return await chromium.launchPersistentContext(dossierJoueur('fenetre'), {
      executablePath: navigateur,
      headless: false,
      viewport: null,
      chromiumSandbox: !root,
      ignoreDefaultArgs: ['--enable-automation'],
      args: [
        `--app=${START_URL_CHROMIUM}`,
        '--window-size=1600,900',
        '--force-dark-mode',
        '--disable-background-networking',
        ...(root ? ['--test-type'] : []),
      ],
    });
  } catch (e) {
    const [raison] = String(e instanceof Error ? e.message : e).split('\n');
    if (raison.includes('existing browser session')) return null;
    throw new Error(`The window could not be opened with ${navigateur}.\n${raison}`);
  }
}

/** Opens the window and waits until the player closes it. */
export async function joueDansChromium(navigateur: string, racine: string): Promise<void> {
  const contexte = await ouvre(navigateur);
  if (!contexte) {
    console.log('Crivane is open already.');
    return;
  }
  const ferme = new Promise<void>((resolve) => contexte.once('close', () => resolve()));
  // It fails only when the player closes the window meanwhile.
  await prepare(contexte, racine).catch(() => contexte.close());
  await ferme;
}

async function prepare(contexte: BrowserContext, racine: string): Promise<void> {
  await sertLeJeu(contexte, racine);
  await contexte.addInitScript({
    content: `(${regleLaPage})(${JSON.stringify(CSS_JOUEUR)}, ${toucheRefusee})`,
  });
  const [page = await contexte.newPage()] = contexte.pages();
  // Links open nothing; a second start of the game brings its window to the front.
  contexte.on('page', (autre) => {
    autre.close().catch(() => {});
    page.bringToFront().catch(() => {});
  });
  page.once('close', () => contexte.close());
  await page.goto(START_URL_CHROMIUM, { waitUntil: 'commit', timeout: 0 });
}
