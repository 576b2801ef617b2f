// Bundles a TypeScript file of the project into one that Node runs. Packages stay outside.
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, renameSync, writeFileSync } from 'node:fs';
import { basename, isAbsolute, join, resolve } from 'node:path';
import { threadId } from 'node:worker_threads';
import { rolldown } from 'rolldown';

const estPaquet = (id) => !id.startsWith('.') && !isAbsolute(id);

/**
 * `marque` changes with any line of code that the file uses. Paths start at the project's root,
 * which is the working folder: this file may itself run from a bundle.
 */
export async function assemble(entree) {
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
  await lot.close();
  const code = output[0].code;
  const marque = createHash('sha256').update(code).digest('hex').slice(0, 16);
  const dossier = resolve('.cache', 'outils');
  const fichier = join(dossier, `${basename(entree, '.ts')}-${marque}.mjs`);
  if (!existsSync(fichier)) {
    mkdirSync(dossier, { recursive: true });
    const provisoire = `${fichier}.${process.pid}.${threadId}`;
    writeFileSync(provisoire, code);
    renameSync(provisoire, fichier);
  }
  return { fichier, marque };
}
