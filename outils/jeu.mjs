// `npm start`. Packages, workshops and build run in a process that ends: this one stays beside the
// game until its window closes, and holds no more than it needs.
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { fileURLToPath } from 'node:url';

const ici = (fichier) => fileURLToPath(new URL(fichier, import.meta.url));

const travail = spawn(process.execPath, [ici('demarre.mjs'), ici('prepare.ts')], {
  stdio: 'inherit',
});
const arrete = () => travail.kill();
process.once('SIGTERM', arrete);
const [code, signal] = await once(travail, 'close');
process.off('SIGTERM', arrete);
if (signal && !travail.killed) {
  console.error(
    `Le système a arrêté la préparation du jeu (${signal}). S’il manquait de mémoire, ferme d’autres programmes, puis relance « npm start » : elle reprendra où elle en était.`,
  );
}
if (code !== 0) process.exit(1);

// Shadows take minutes: the game begins without them.
const cuisson = spawn(process.execPath, [ici('lance.mjs'), ici('derriere.ts')], {
  stdio: ['ignore', 'ignore', 'inherit', 'ipc'],
});
cuisson.unref();
cuisson.channel.unref();
process.once('exit', () => cuisson.kill());

process.argv = [process.argv[0], ici('lance.mjs'), ici('joue.ts')];
await import('./lance.mjs');
