// Spreads the rows of a grid over all cores.
import { availableParallelism, getPriority } from 'node:os';
import { Worker, workerData } from 'node:worker_threads';

interface Part<T> {
  /** For each pass over a grid: the next row that nobody has taken, and how many are done. */
  comptes: Int32Array;
  donnees: T;
}

const PASSES = 8;

/** Runs a file of the project once for each of `donnees`, all at a time, each in a thread of its own. */
export async function surDesFils(fichier: string, donnees: readonly unknown[]): Promise<void> {
  const fils = donnees.map(
    (workerData) => new Worker('./outils/lance.mjs', { argv: [fichier], workerData }),
  );
  const finis = fils.map(
    (fil) =>
      new Promise<void>((bien, mal) => {
        fil.once('error', mal);
        fil.once('exit', (code) => (code ? mal(new Error(`${fichier} : code ${code}`)) : bien()));
      }),
  );
  try {
    await Promise.all(finis);
  } catch (e) {
    // Some may be waiting for the one that failed.
    await Promise.all(fils.map((fil) => fil.terminate()));
    throw e;
  }
}

/** Runs `fichier`, a workshop file that calls `chaqueLigne`, once on each core. */
export async function surTousLesCoeurs<T>(fichier: string, donnees: T): Promise<void> {
  // Whoever has stepped back behind a game leaves it half of them.
  const coeurs = Math.ceil(availableParallelism() / (getPriority() > 0 ? 2 : 1));
  const comptes = new Int32Array(new SharedArrayBuffer(8 * PASSES));
  const part: Part<T> = { comptes, donnees };
  await surDesFils(fichier, new Array(coeurs).fill(part));
}

/** What the main thread handed over. */
export function donneesRecues<T>(): T {
  return (workerData as Part<T>).donnees;
}

let passe = 0;

/** The rows of n that this core takes, each as soon as it is free. */
export function* mesLignes(n: number): Generator<number> {
  const { comptes } = workerData as Part<unknown>;
  const prochaine = 2 * passe++;
  for (let j = Atomics.add(comptes, prochaine, 1); j < n; j = Atomics.add(comptes, prochaine, 1)) {
    yield j;
    if (Atomics.add(comptes, prochaine + 1, 1) === n - 1) Atomics.notify(comptes, prochaine + 1);
  }
}

/** Calls `fait` for this core's share of n rows. Once it returns, the rows of all cores are done. */
export function chaqueLigne(n: number, fait: (j: number) => void): void {
  const { comptes } = workerData as Part<unknown>;
  const faites = 2 * passe + 1;
  for (const j of mesLignes(n)) fait(j);
  for (let k = Atomics.load(comptes, faites); k < n; k = Atomics.load(comptes, faites)) {
    Atomics.wait(comptes, faites, k);
  }
}
