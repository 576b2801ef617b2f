// Runs behind the game's window: bakes the shadows that it opened without, and ends with it.
import { existsSync, readdirSync } from 'node:fs';
import { constants, setPriority } from 'node:os';
import { fabriqueTout } from '../atelier/atelier';
import { peutEcrire } from './fichiers.mjs';

/** On Linux each thread has a priority of its own, which those that it starts take over. */
const FILS = '/proc/self/task';

// The launcher may be gone without a word, or already have gone.
process.once('disconnect', () => process.exit());
if (!process.connected) process.exit();
process.channel?.unref();
for (const fil of existsSync(FILS) ? readdirSync(FILS) : [0]) {
  setPriority(Number(fil), constants.priority.PRIORITY_LOW);
}
try {
  if (peutEcrire('en-ligne')) await fabriqueTout([], true);
} catch (e) {
  console.error(
    `Le jeu se passe des ombres cuites jusqu’au prochain départ. ${(e as Error).message}`,
  );
  process.exit(1);
}
