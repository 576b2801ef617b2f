// `npm start`: builds what changed, then opens the game's window.
import { spawn, spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { resolve } from 'node:path';
import { fabriqueTout } from '../atelier/atelier';
import { assureChromium } from '../shell/chromium';
import { joueDansChromium } from '../shell/fenetre-chromium';
import { construit } from './construit';
import { assemble } from './lot.mjs';

const ELECTRON = 'node_modules/electron';

/** Electron's program, fetched at the first start; null where it can't be had. */
function programmeElectron(): string | null {
  const chemin = `${ELECTRON}/path.txt`;
  if (!existsSync(chemin)) {
    console.log('Fetching the window program…');
    // A closed network answers at once; one that stays silent must not hold the game back.
    spawnSync(process.execPath, [`${ELECTRON}/install.js`], { stdio: 'ignore', timeout: 300_000 });
  }
  if (!existsSync(chemin)) return null;
  const programme = resolve(ELECTRON, 'dist', readFileSync(chemin, 'utf8'));
  return existsSync(programme) ? programme : null;
}

async function ouvre(): Promise<void> {
  const electron = programmeElectron();
  if (!electron) {
    console.log('Opening the game in an installed browser’s window.');
    return joueDansChromium(assureChromium(), resolve('en-ligne'));
  }
  const { fichier } = await assemble('shell/fenetre.ts');
  // Electron refuses to run as root inside its sandbox.
  const options = process.getuid?.() === 0 ? ['--no-sandbox'] : [];
  const fenetre = spawn(electron, [...options, fichier], { stdio: 'inherit' });
  await new Promise((fin) => fenetre.once('close', fin));
}

try {
  await fabriqueTout();
  await construit();
  await ouvre();
} catch (e) {
  console.error(e instanceof Error ? e.message : e);
  process.exitCode = 1;
}
