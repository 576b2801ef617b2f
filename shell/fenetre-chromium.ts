// The game's window where Electron's program can't be had: an app window of an installed
// Chromium. It asks for the game at an address that exists nowhere else; a route answers from
// the game folder and lets nothing else through, so the page is as closed in as under Electron.
import { readFileSync } from 'node:fs';
import { homedir } from 'node:os';
import { join } from 'node:path';
import { type BrowserContext, chromium } from 'playwright-core';
import { adresseDuJeu, repond, START_URL_CHROMIUM } from './fichiers';
import { CSS_JOUEUR, toucheRefusee } from './regles';

/** Where this system keeps what programs store: the player's games last there. */
function dossierJoueur(env = process.env, systeme = process.platform): string {
  if (systeme === 'win32') return join(env.LOCALAPPDATA ?? homedir(), 'Crivane');
  if (systeme === 'darwin') return join(homedir(), 'Library', 'Application Support', 'Crivane');
  return join(env.XDG_DATA_HOME ?? join(homedir(), '.local', 'share'), 'crivane');
}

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

/** Opens the window and waits until the player closes it. */
export async function joueDansChromium(navigateur: string, racine: string): Promise<void> {
  const contexte = await chromium.launchPersistentContext(join(dossierJoueur(), 'fenetre'), {
    executablePath: navigateur,
    headless: false,
    viewport: null,
    chromiumSandbox: process.getuid?.() !== 0,
    ignoreDefaultArgs: ['--enable-automation'],
    args: [
      `--app=${START_URL_CHROMIUM}`,
      '--window-size=1600,900',
      '--disable-background-networking',
    ],
  });
  await sertLeJeu(contexte, racine);
  await contexte.addInitScript({
    content: `(${regleLaPage})(${JSON.stringify(CSS_JOUEUR)}, ${toucheRefusee})`,
  });
  const ferme = new Promise<void>((resolve) => contexte.once('close', () => resolve()));
  const [page = await contexte.newPage()] = contexte.pages();
  contexte.on('page', (autre) => autre.close());
  page.once('close', () => contexte.close());
  await page.goto(START_URL_CHROMIUM);
  await ferme;
}
