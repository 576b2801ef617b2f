// Bundles a TypeScript file of the project into one that Node runs. Packages stay outside.
import { createHash } from 'node:crypto';
import { existsSync } from 'node:fs';
import { basename, isAbsolute, join, relative, resolve } from 'node:path';
import { inchanges, lisMemoire, peutEcrire, remplace, sommes } from './fichiers.mjs';

const estPaquet = (id) => !id.startsWith('.') && !isAbsolute(id);

/**
 * `marque` changes with any line of code that the file uses. Paths start at the project's root,
 * which is the working folder: this file may itself run from a bundle.
 */
export async function assemble(entree) {
  const dossier = join('.cache', 'outils');
  const memoire = join(dossier, `${relative('.', resolve(entree)).replaceAll(/[\\/]/g, '-')}.json`);
  const connu = lisMemoire(memoire);
  if (connu && existsSync(connu.fichier)) {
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
  if (!existsSync(fichier)) remplace(fichier, code);
  const sources = sommes(['package-lock.json', ...lues.map((f) => relative('.', f))]);
  remplace(memoire, JSON.stringify({ fichier, marque, sources }));
  return { fichier: resolve(fichier), marque };
}
