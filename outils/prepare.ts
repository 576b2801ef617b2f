// First half of `npm start`: all that must be there before the window can open.
import { existsSync } from 'node:fs';
import { fabriqueTout } from '../atelier/atelier';
import { construit } from './construit';
import { chercheElectron } from './electron';
import { peutEcrire } from './fichiers.mjs';
import { assemble } from './lot.mjs';

function verifieEcran({ DISPLAY, WAYLAND_DISPLAY } = process.env): void {
  if (process.platform !== 'linux' || DISPLAY || WAYLAND_DISPLAY) return;
  throw new Error('Crivane needs a screen: start it from a desktop session.');
}

try {
  verifieEcran();
  if (peutEcrire('en-ligne')) {
    await fabriqueTout([], true);
    await construit();
    await chercheElectron();
  } else if (!existsSync('en-ligne/build/game.js')) {
    throw new Error('Crivane is not built yet, and its folder can’t be written.');
  }
  // What stays beside the game needs no tools then.
  for (const entree of ['outils/joue.ts', 'shell/fenetre.ts']) await assemble(entree);
} catch (e) {
  console.error(e instanceof Error ? e.message : e);
  process.exitCode = 1;
}
