// Bundles a TypeScript file of the project into one that Node runs. Packages stay outside.
import { createHash } from 'node:crypto';
import { existsSync, mkdirSync, renameSync, writeFileSync } from 'node:fs';
import { basename, dirname, isAbsolute, join, resolve } from 'node:path';
import { fileURLToPath } from 'node:url';
import { threadId } from 'node:worker_threads';
import { rolldown } from 'rolldown';

export const RACINE = dirname(dirname(fileURLToPath(import.meta.url)));

const estPaquet = (id) => !id.startsWith('.') && !isAbsolute(id);

/** `marque` changes with any line of code that the file uses. */
export async function assemble(entree) {
  const lot = await rolldown({
    input: resolve(RACINE, entree),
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
  const dossier = join(RACINE, '.cache', 'outils');
  const fichier = join(dossier, `${basename(entree, '.ts')}-${marque}.mjs`);
  if (!existsSync(fichier)) {
    mkdirSync(dossier, { recursive: true });
    const provisoire = `${fichier}.${process.pid}.${threadId}`;
    writeFileSync(provisoire, code);
    renameSync(provisoire, fichier);
  }
  return { fichier, marque };
}
