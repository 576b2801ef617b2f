// Second half of `npm start`: opens the game's window, and waits until it closes.
import { spawn } from 'node:child_process';
import { resolve } from 'node:path';
import { assureChromium } from '../shell/chromium';
import { assureDossierJoueur } from '../shell/dossier-joueur';
import { joueDansChromium } from '../shell/fenetre-chromium';
import { programmePresent } from './electron';
import { assemble } from './lot.mjs';

/** A window that ends sooner, and badly, has never opened. */
const OUVERTURE_MS = 10_000;

/** Plays until the window closes. False when Electron doesn't run on this machine. */
async function joueDansElectron(programme: string): Promise<boolean> {
  assureDossierJoueur('electron');
  const { fichier } = await assemble('shell/fenetre.ts');
  // Electron refuses to run as root inside its sandbox.
  const options = process.getuid?.() === 0 ? ['--no-sandbox'] : [];
  const debut = Date.now();
  const fenetre = spawn(programme, [...options, fichier], { stdio: 'inherit' });
  process.once('SIGTERM', () => fenetre.kill());
  const code = await new Promise((fin) => fenetre.once('error', fin).once('close', fin));
  return code === 0 || Date.now() - debut > OUVERTURE_MS;
}

async function ouvre(): Promise<void> {
  const electron = programmePresent();
  if (electron && (await joueDansElectron(electron))) return;
  const navigateur = assureChromium();
  console.log('Opening the game in a window of the installed browser.');
  await joueDansChromium(navigateur, resolve('en-ligne'));
}

try {
  await ouvre();
} catch (e) {
  console.error(e instanceof Error ? e.message : e);
  process.exitCode = 1;
}
