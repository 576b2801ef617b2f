// Spreads the rows of a grid over all cores.
import { availableParallelism } from 'node:os';
import { Worker, workerData } from 'node:worker_threads';

interface Part<T> {
  premiere: number;
  pas: number;
  donnees: T;
}

/** Runs `fichier`, a workshop file that calls `chaqueLigne`, once on each core. */
export async function surTousLesCoeurs<T>(fichier: string, donnees: T): Promise<void> {
  const pas = availableParallelism();
  const travaux = Array.from({ length: pas }, (_, premiere) => {
    const part: Part<T> = { premiere, pas, donnees };
    const fil = new Worker('./outils/lance.mjs', { argv: [fichier], workerData: part });
    return new Promise<void>((fini, echec) => {
      fil.once('error', echec);
      fil.once('exit', (code) => (code ? echec(new Error(`${fichier} : code ${code}`)) : fini()));
    });
  });
  await Promise.all(travaux);
}

/** What the main thread handed over. */
export function donneesRecues<T>(): T {
  return (workerData as Part<T>).donnees;
}

/** This core's share of n rows. */
export function* mesLignes(n: number): Generator<number> {
  const { premiere, pas } = workerData as Part<unknown>;
  for (let j = premiere; j < n; j += pas) yield j;
}

/** Calls `fait` for this core's share of n rows. */
export function chaqueLigne(n: number, fait: (j: number) => void): void {
  for (const j of mesLignes(n)) fait(j);
}
