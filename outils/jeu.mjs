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
const [code] = await once(travail, 'close');
process.off('SIGTERM', arrete);
if (code !== 0) process.exit(1);

process.argv = [process.argv[0], ici('lance.mjs'), ici('joue.ts')];
await import('./lance.mjs');
