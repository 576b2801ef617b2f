// Runs a TypeScript file of the project: `node outils/lance.mjs atelier/atelier.ts modeles`.
// Worker threads use it too: new Worker('outils/lance.mjs', { argv: ['atelier/x.ts'] }).
import { dirname, resolve } from 'node:path';
import { fileURLToPath, pathToFileURL } from 'node:url';
import { isMainThread } from 'node:worker_threads';
import { assemble } from './lot.mjs';

const [entree, ...suite] = process.argv.slice(2);
if (!entree) {
  console.error('Usage : node outils/lance.mjs fichier.ts [arguments]');
  process.exit(2);
}
if (isMainThread) process.chdir(dirname(dirname(fileURLToPath(import.meta.url))));
const { fichier } = await assemble(entree);
process.setSourceMapsEnabled(true);
process.argv = [process.argv[0], resolve(entree), ...suite];
await import(pathToFileURL(fichier).href);
