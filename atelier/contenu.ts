// Keeps what a hand made: a workshop draws content anew only over its own lines or committed ones.
import { spawnSync } from 'node:child_process';
import { createHash } from 'node:crypto';
import { existsSync, readFileSync } from 'node:fs';
import { join } from 'node:path';

/** A JSON file that people also write by hand: whoever slips there is told in which one. */
export function lisFichierJson(fichier: string): unknown {
  try {
    return JSON.parse(readFileSync(fichier, 'utf8'));
  } catch (e) {
    throw new Error(`${fichier} est illisible : ${(e as Error).message}`);
  }
}

const somme = (octets: Uint8Array): string => createHash('sha256').update(octets).digest('hex');

/** What a workshop remembers of the files that it has written, one a line. */
export function signatures(produits: ReadonlyMap<string, Uint8Array>): string {
  return [...produits].map(([fichier, octets]) => `${somme(octets)} ${fichier}\n`).join('');
}

/** Those whose very content is in the last commit; none where git can't say. */
function commis(fichiers: string[], racine: string): string[] {
  const git = (...commande: string[]): string =>
    spawnSync('git', [...commande, '--', ...fichiers], { cwd: racine, encoding: 'utf8' }).stdout ??
    '';
  const blobs = git('hash-object').split('\n');
  const arbre = git('ls-tree', '-z', 'HEAD');
  return fichiers.filter((f, i) => arbre.includes(` blob ${blobs[i]}\t${f}\0`));
}

/** Files that hold work which drawing them anew would lose. */
export function retouches(fichiers: string[], signees: string, racine = '.'): string[] {
  const presents = fichiers.filter((f) => existsSync(join(racine, f)));
  const aMoi = signees.split('\n');
  const douteux = presents.filter(
    (f) => !aMoi.includes(`${somme(readFileSync(join(racine, f)))} ${f}`),
  );
  if (!douteux.length) return [];
  const surs = commis(douteux, racine);
  return douteux.filter((f) => !surs.includes(f));
}
