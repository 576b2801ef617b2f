// Second half of `npm start`: opens the game's window, and waits until it closes.
import { spawn } from 'node:child_process';
import { resolve } from 'node:path';
import { assureChromium, type Navigateur, trouveNavigateurs } from '../shell/chromium';
import { assureDossierJoueur, type Magasin } from '../shell/dossier-joueur';
import { joueDansChromium } from '../shell/fenetre-chromium';
import { verifieEcriture, verifieMagasin } from '../shell/magasin-pret';
import { parDernierJeu } from '../shell/parties-gardees';
import { CODE_REFUS } from '../shell/regles';
import { programmePresent } from './electron';
import { disquePlein } from './fichiers.mjs';
import { assemble } from './lot.mjs';

/** A window that ends sooner, and badly, has never opened. */
const OUVERTURE_MS = 10_000;
const SANS_BAC_A_SABLE = '--no-sandbox';

/** Plays until the window closes. False when Electron doesn't run on this machine. */
async function joueDansElectron(programme: string, options: string[]): Promise<boolean> {
  assureDossierJoueur('electron');
  const { fichier } = await assemble('shell/fenetre.ts');
  const debut = Date.now();
  const fenetre = spawn(programme, [...options, fichier], { stdio: 'inherit' });
  let tue = false;
  const arrete = (): void => {
    tue = fenetre.kill();
  };
  process.once('SIGTERM', arrete);
  const code = await new Promise((fin) => fenetre.once('error', fin).once('close', fin));
  process.off('SIGTERM', arrete);
  const refuse = code === CODE_REFUS;
  if (refuse) process.exitCode = 1;
  return tue || refuse || code === 0 || Date.now() - debut > OUVERTURE_MS;
}

function joueDansNavigateur(navigateur: Navigateur): Promise<boolean> {
  console.log('Le jeu s’ouvre dans une fenêtre du navigateur installé.');
  return joueDansChromium(navigateur, resolve('en-ligne'));
}

/** All that can draw the window, the best first. */
function fenetres(): { magasin: Magasin; ouvre: () => Promise<boolean> }[] {
  const programme = programmePresent();
  const electron = (...options: string[]) =>
    programme
      ? [{ magasin: 'electron' as const, ouvre: () => joueDansElectron(programme, options) }]
      : [];
  const root = process.getuid?.() === 0;
  return [
    // Electron refuses to run as root inside its sandbox.
    ...electron(...(root ? [SANS_BAC_A_SABLE] : [])),
    ...trouveNavigateurs().map((n) => ({
      magasin: n.magasin,
      ouvre: () => joueDansNavigateur(n),
    })),
    // Some systems, Ubuntu for one, refuse a sandbox to programs that they don't know. The page is the
    // game's own, whose code the player runs anyway.
    ...(root || process.platform !== 'linux' ? [] : electron(SANS_BAC_A_SABLE)),
  ];
}

async function ouvre(): Promise<boolean> {
  const programmes = fenetres();
  // All of them: one with older games would open in place of one whose games can't be read.
  for (const { magasin } of programmes) verifieMagasin(magasin);
  for (const { magasin, ouvre } of parDernierJeu(programmes)) {
    verifieEcriture(magasin);
    if (await ouvre()) return true;
  }
  return trouveNavigateurs().length === 0 && joueDansNavigateur(assureChromium());
}

try {
  if (!(await ouvre())) process.exitCode = 1;
} catch (e) {
  console.error(e instanceof Error ? disquePlein(e) || e.message : e);
  process.exitCode = 1;
}
