// Runs a TypeScript file of the project: `node outils/lance.mjs atelier/atelier.ts modeles`.
// Worker threads use it too: new Worker('outils/lance.mjs', { argv: ['atelier/x.ts'] }).
import { resolve } from 'node:path';
import { pathToFileURL } from 'node:url';
import { isMainThread } from 'node:worker_threads';
import { assemble, RACINE } from './lot.mjs';

const [entree, ...suite] = process.argv.slice(2);
if (!entree) {
  console.error('Usage : node outils/lance.mjs fichier.ts [arguments]');
  process.exit(2);
}
if (isMainThread) process.chdir(RACINE);
const { fichier } = await assemble(entree);
process.setSourceMapsEnabled(true);
process.argv = [process.argv[0], resolve(RACINE, entree), ...suite];
await import(pathToFileURL(fichier).href);
