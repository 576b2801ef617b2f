// Bundles a TypeScript file of the project into one that Node runs. Packages stay outside.
import { createHash } from 'node:crypto';
import { basename, isAbsolute, join, relative, resolve } from 'node:path';
import { entiers, inchanges, lisMemoire, peutEcrire, remplace, sommes } from './fichiers.mjs';

const estPaquet = (id) => !id.startsWith('.') && !isAbsolute(id);

/**
 * `marque` changes with any line of code that the file uses. Paths start at the project's root,
 * which is the working folder: this file may itself run from a bundle.
 */
export async function assemble(entree) {
  const dossier = join('.cache', 'outils');
  const memoire = join(dossier, `${relative('.', resolve(entree)).replaceAll(/[\\/]/g, '-')}.json`);
  const connu = lisMemoire(memoire);
  // After a power cut a file may be there and empty: run, it would do nothing and say nothing.
  if (connu && entiers({ [connu.fichier]: connu.taille })) {
    const { fichier, marque, sources } = connu;
    if (inchanges(sources) || !peutEcrire(dossier)) return { fichier: resolve(fichier), marque };
  }
  // Loaded only when needed: the launcher that stays beside the game has no room for it.
  const { rolldown } = await import('rolldown');
  const lot = await rolldown({
    input: resolve(entree),
    external: estPaquet,
    platform: 'node',
    logLevel: 'silent',
  });
  const { output } = await lot.generate({
    format: 'esm',
    sourcemap: 'inline',
    codeSplitting: false,
  });
  const lues = await lot.watchFiles;
  await lot.close();
  const code = output[0].code;
  const marque = createHash('sha256').update(code).digest('hex').slice(0, 16);
  const fichier = join(dossier, `${basename(entree, '.ts')}-${marque}.mjs`);
  const taille = Buffer.byteLength(code);
  if (!entiers({ [fichier]: taille })) remplace(fichier, code);
  const sources = sommes(['package-lock.json', ...lues.map((f) => relative('.', f))]);
  remplace(memoire, JSON.stringify({ fichier, taille, marque, sources }));
  return { fichier: resolve(fichier), marque };
}
