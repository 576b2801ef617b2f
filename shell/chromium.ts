// Finds an installed Chromium, Chrome or Edge.
import { spawnSync } from 'node:child_process';
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';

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

/** Full path of a browser; the setting CRIVANE_NAVIGATEUR comes first. Undefined when there is none. */
export function trouveChromium(env = process.env, systeme = process.platform): string | undefined {
  if (env.CRIVANE_NAVIGATEUR) return env.CRIVANE_NAVIGATEUR;
  const dossiers = (env.PATH ?? '').split(delimiter).filter(Boolean);
  const places = dossiers.flatMap((d) => NOMS.map((nom) => join(d, nom)));
  return [...places, ...placesConnues(env, systeme)].find((place) => existsSync(place));
}

/** A browser to draw with, installed when this machine lets us; otherwise says what to install. */
export function assureChromium(): string {
  const present = trouveChromium();
  if (present) return present;
  if (process.getuid?.() === 0 && existsSync('/usr/bin/apt-get')) {
    console.log('Installing Chromium…');
    const options = {
      stdio: 'inherit',
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
    } as const;
    spawnSync('apt-get', ['update', '-qq'], options);
    spawnSync('apt-get', ['install', '-y', '-qq', 'chromium'], options);
  }
  const installe = trouveChromium();
  if (installe) return installe;
  throw new Error('Crivane needs Chromium, Chrome or Edge: install one of them, then try again.');
}
