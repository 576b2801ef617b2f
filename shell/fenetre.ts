// The game's window in Electron: one page, served from the game folder under a scheme of its own.
import { existsSync, mkdirSync } from 'node:fs';
import { join, parse, resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { app, BrowserWindow, Menu, net, protocol } from 'electron';
import { dossierJoueur } from './dossier-joueur';
import { repond, SCHEME, START_URL } from './fichiers';
import { type Gardees, gardeParties, repondParties } from './parties-rendues';
import {
  CODE_REFUS,
  CSS_JOUEUR,
  navigationPermise,
  OPTIONS_CARTE,
  OPTIONS_PARTIES,
  toucheRefusee,
} from './regles';

/** The launcher starts the window from the project's folder. */
export const CONTENT_ROOT = resolve('en-ligne');

function reponseTexte(texte: string, status: number, type = 'text/plain; charset=utf-8'): Response {
  return new Response(texte, { status, headers: { 'content-type': type } });
}

/** `gardees`: what the store held before Electron opened it. */
export function installeProtocole(gardees: Gardees): void {
  protocol.handle(SCHEME, (requete) => {
    const rendue = repondParties(requete.url, CONTENT_ROOT, gardees);
    if (rendue) return reponseTexte(rendue.texte, 200, rendue.type);
    const r = repond(requete.method, requete.url, CONTENT_ROOT);
    if (r.statut !== 200) return reponseTexte(r.texte, r.statut);
    return net.fetch(pathToFileURL(r.fichier).href);
  });
}

/** Where the file `nom` can lie in `dossier` without taking another's place. */
function placeLibre(dossier: string, nom: string): string {
  const { name, ext } = parse(nom);
  let place = join(dossier, name + ext);
  for (let i = 1; existsSync(place); i++) place = join(dossier, `${name} (${i})${ext}`);
  return place;
}

export function creeFenetre(): void {
  const fenetre = new BrowserWindow({
    width: 1600,
    height: 900,
    minWidth: 1024,
    minHeight: 576,
    backgroundColor: '#05080f',
    autoHideMenuBar: true,
    icon: resolve(CONTENT_ROOT, 'assets/img/Favicon.png'),
    webPreferences: {
      devTools: false,
      nodeIntegration: false,
      contextIsolation: true,
      sandbox: true,
    },
  });
  const page = fenetre.webContents;
  page.setWindowOpenHandler(() => ({ action: 'deny' }));
  page.on('dom-ready', () => {
    page.insertCSS(CSS_JOUEUR, { cssOrigin: 'user' }).catch((e: unknown) => {
      console.error('[fenêtre] interface joueur non appliquée :', e);
    });
  });
  page.on('context-menu', (e) => e.preventDefault());
  page.on('before-input-event', (e, frappe) => {
    // Of a browser's own keys Electron has only this one.
    if (toucheRefusee(frappe) || frappe.key === 'Tab') e.preventDefault();
  });
  // The game says that its file lies among the downloads. Asked where, a gamepad couldn't answer.
  page.session.on('will-download', (_e, fichier) => {
    fichier.setSavePath(placeLibre(app.getPath('downloads'), fichier.getFilename()));
  });
  page.on('will-navigate', (e) => {
    if (!navigationPermise(e.url)) e.preventDefault();
  });
  // A page that can't be had shows so by itself.
  fenetre.loadURL(START_URL).catch(() => {});
}

async function demarre(): Promise<void> {
  // Electron opens the store as soon as it is ready.
  const gardees = gardeParties('electron');
  await app.whenReady();
  if (repond('GET', START_URL, CONTENT_ROOT).statut !== 200) {
    throw new Error('La copie en-ligne est absente. Lance « npm start » depuis le dossier du jeu.');
  }
  installeProtocole(gardees);
  Menu.setApplicationMenu(null);
  creeFenetre();
  app.on('activate', () => {
    if (BrowserWindow.getAllWindows().length === 0) creeFenetre();
  });
  app.on('second-instance', () => {
    const [fenetre] = BrowserWindow.getAllWindows();
    if (fenetre?.isMinimized()) fenetre.restore();
    fenetre?.focus();
  });
}

/** Without it, the games would lie in a folder that all unnamed Electron programs share. */
function rangeLesParties(): void {
  const dossier = dossierJoueur('electron');
  mkdirSync(dossier, { recursive: true });
  app.setPath('userData', dossier);
  app.setPath('sessionData', dossier);
}

// All of this must be said before Electron is ready.
app.setName('Crivane');
rangeLesParties();
protocol.registerSchemesAsPrivileged([
  {
    scheme: SCHEME,
    privileges: {
      standard: true,
      secure: true,
      supportFetchAPI: true,
      stream: true,
      codeCache: true,
    },
  },
]);
app.enableSandbox();
for (const option of [...OPTIONS_CARTE, ...OPTIONS_PARTIES]) {
  const [nom, valeur] = option.slice(2).split('=');
  app.commandLine.appendSwitch(nom, valeur);
}

app.on('window-all-closed', () => {
  if (process.platform !== 'darwin') app.quit();
});

if (app.requestSingleInstanceLock()) {
  demarre().catch((e: unknown) => {
    console.error(e instanceof Error ? e.message : e);
    app.exit(app.isReady() ? 1 : CODE_REFUS);
  });
} else {
  console.log('Crivane est déjà ouvert.');
  app.quit();
}
