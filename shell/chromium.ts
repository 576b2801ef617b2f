// Finds installed browsers that can draw the game: Chromium, Chrome or Edge.
import { spawnSync } from 'node:child_process';
import { existsSync, readFileSync, realpathSync, statSync } from 'node:fs';
import { basename, delimiter, join } from 'node:path';
import type { Magasin } from './dossier-joueur';

const NOMS = [
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'microsoft-edge',
  'msedge.exe',
  'chrome.exe',
];

function placesConnues(env: NodeJS.ProcessEnv, systeme: NodeJS.Platform): string[] {
  if (systeme === 'darwin') {
    return ['Google Chrome', 'Chromium', 'Microsoft Edge'].map(
      (nom) => `/Applications/${nom}.app/Contents/MacOS/${nom}`,
    );
  }
  if (systeme !== 'win32') return [];
  const programmes = [env.PROGRAMFILES, env['PROGRAMFILES(X86)'], env.LOCALAPPDATA];
  return programmes
    .filter((p) => p !== undefined)
    .flatMap((p) => [
      join(p, 'Google', 'Chrome', 'Application', 'chrome.exe'),
      join(p, 'Chromium', 'Application', 'chrome.exe'),
      join(p, 'Microsoft', 'Edge', 'Application', 'msedge.exe'),
    ]);
}

/** Longer files are programs, not scripts that start one. */
const SCRIPT_MAX = 20_000;

/** Whether a browser is a snap, or a script that starts one: Ubuntu's `chromium-browser` is. */
function estSnap(navigateur: string): boolean {
  try {
    const vrai = realpathSync(navigateur);
    if (basename(vrai) === 'snap') return true;
    return statSync(vrai).size < SCRIPT_MAX && readFileSync(vrai, 'utf8').includes('/snap/bin/');
  } catch {
    return false;
  }
}

export interface Navigateur {
  programme: string;
  magasin: Exclude<Magasin, 'electron'>;
}

/**
 * Browsers at hand: one that writes where it likes, then a snap, wherever `PATH` has it. The setting
 * CRIVANE_NAVIGATEUR leaves no other.
 */
export function trouveNavigateurs(env = process.env, systeme = process.platform): Navigateur[] {
  const dossiers = (env.PATH ?? '').split(delimiter).filter(Boolean);
  const places = dossiers.flatMap((d) => NOMS.map((nom) => join(d, nom)));
  const presents = env.CRIVANE_NAVIGATEUR
    ? [env.CRIVANE_NAVIGATEUR]
    : [...places, ...placesConnues(env, systeme)].filter((place) => existsSync(place));
  const libre = presents.find((place) => !estSnap(place));
  const snap = presents.find(estSnap);
  return [
    ...(libre ? [{ programme: libre, magasin: 'fenetre' } as const] : []),
    ...(snap ? [{ programme: snap, magasin: 'snap' } as const] : []),
  ];
}

/** Full path of the best browser; undefined when there is none. */
export const trouveChromium = (): string | undefined => trouveNavigateurs()[0]?.programme;

/** A browser to draw with, installed when this machine lets us; otherwise says what to install. */
export function assureChromium(): Navigateur {
  const [present] = trouveNavigateurs();
  if (present) return present;
  if (process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
    console.log('Installation de Chromium…');
    const options = {
      stdio: 'inherit',
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    } as const;
    spawnSync('apt-get', ['update', '-qq'], options);
    spawnSync('apt-get', ['install', '-y', '-qq', 'chromium'], options);
  }
  const [installe] = trouveNavigateurs();
  if (installe) return installe;
  throw new Error(
    'Il faut Chromium, Chrome ou Edge : installe l’un des trois, puis relance le jeu.',
  );
}
