// `npm start`: builds what changed, then opens the game's window.
import { spawn, spawnSync } from 'node:child_process';
import { accessSync, constants, existsSync, readFileSync, statSync, writeFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { fabriqueTout } from '../atelier/atelier';
import { assureChromium } from '../shell/chromium';
import { joueDansChromium } from '../shell/fenetre-chromium';
import { construit } from './construit';
import { assemble } from './lot.mjs';

const ELECTRON = 'node_modules/electron';
/** Some networks answer nothing for a while: whoever can't fetch is not asked again the same day. */
const REFUS = `${ELECTRON}/.refus`;
const REFUS_MS = 24 * 3600 * 1000;
/** A window that ends sooner, and badly, has never opened. */
const OUVERTURE_MS = 10_000;

/** A game that somebody else has built is played as it stands. */
function peutEcrire(dossier: string): boolean {
  try {
    accessSync(dossier, constants.W_OK);
    return true;
  } catch {
    return !existsSync(dossier);
  }
}

function programmePresent(): string | null {
  const chemin = `${ELECTRON}/path.txt`;
  if (!existsSync(chemin)) return null;
  const programme = resolve(ELECTRON, 'dist', readFileSync(chemin, 'utf8'));
  return existsSync(programme) ? programme : null;
}

/** Electron's program, fetched at the first start; null where it can't be had. */
function programmeElectron(): string | null {
  const present = programmePresent();
  if (present || !peutEcrire(ELECTRON)) return present;
  const refus = statSync(REFUS, { throwIfNoEntry: false });
  if (refus && Date.now() - refus.mtimeMs < REFUS_MS) return null;
  console.log('Fetching the window program, once (over 100 MB)…');
  spawnSync(process.execPath, [`${ELECTRON}/install.js`], { stdio: 'ignore' });
  const obtenu = programmePresent();
  if (!obtenu) writeFileSync(REFUS, '');
  return obtenu;
}

/** Plays until the window closes. False when Electron doesn't run on this machine. */
async function joueDansElectron(programme: string): Promise<boolean> {
  const { fichier } = await assemble('shell/fenetre.ts');
  // Electron refuses to run as root inside its sandbox.
  const options = process.getuid?.() === 0 ? ['--no-sandbox'] : [];
  const debut = Date.now();
  const fenetre = spawn(programme, [...options, fichier], { stdio: 'inherit' });
  process.once('SIGTERM', () => fenetre.kill());
  const code = await new Promise((fin) => fenetre.once('error', fin).once('close', fin));
  return code === 0 || Date.now() - debut > OUVERTURE_MS;
}

function verifieEcran({ DISPLAY, WAYLAND_DISPLAY } = process.env): void {
  if (process.platform !== 'linux' || DISPLAY || WAYLAND_DISPLAY) return;
  throw new Error('Crivane needs a screen: start it from a desktop session.');
}

async function ouvre(): Promise<void> {
  const electron = programmeElectron();
  if (electron && (await joueDansElectron(electron))) return;
  const navigateur = assureChromium();
  console.log('Opening the game in a window of the installed browser.');
  await joueDansChromium(navigateur, resolve('en-ligne'));
}

try {
  verifieEcran();
  await fabriqueTout([], true);
  if (peutEcrire('en-ligne/build')) await construit();
  await ouvre();
} catch (e) {
  console.error(e instanceof Error ? e.message : e);
  process.exitCode = 1;
}
