// First half of `npm start`: all that must be there before the window can open.
import { existsSync } from 'node:fs';
import { fabriqueTout, retirePerimes } from '../atelier/atelier';
import { construit } from './construit';
import { chercheElectron } from './electron';
import { peutEcrire, refusDuDisque } from './fichiers.mjs';
import { assemble } from './lot.mjs';

function verifieEcran({ DISPLAY, WAYLAND_DISPLAY } = process.env): void {
  if (process.platform !== 'linux' || DISPLAY || WAYLAND_DISPLAY) return;
  throw new Error('Crivane a besoin d’un écran : lance-le depuis un bureau.');
}

try {
  verifieEcran();
  if (peutEcrire('en-ligne')) {
    await Promise.all([fabriqueTout(), construit(), chercheElectron()]);
    await retirePerimes();
  } else if (!existsSync('en-ligne/build/game.js')) {
    throw new Error('Crivane n’est pas encore construit, et son dossier est protégé en écriture.');
  }
  // What stays beside the game needs no tools then.
  for (const entree of ['outils/joue.ts', 'shell/fenetre.ts']) await assemble(entree);
} catch (e) {
  console.error(refusDuDisque(e as Error) || (e as Error).message);
  // Workshops that run beside the one that failed would go on for nothing.
  process.exit(1);
}
