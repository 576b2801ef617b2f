// Work beside the page: a function that runs in a thread of its own, so that no image waits for it.
import { muet } from './muet';

/** A thread that nobody asks for so long ends, and gives back its memory. */
const REPOS_MS = 10_000;

/** What each answers comes over without being copied, when it is a list or a record of arrays. */
const PROGRAMME = `onmessage = async ({ data: { id, demande } }) => {
  try {
    const resultat = await fait(...outils, ...demande);
    const tampons = Object.values(resultat).flatMap((v) => v?.buffer ?? []);
    postMessage({ id, resultat }, tampons);
  } catch (e) {
    postMessage({ id, err: String(e?.message ?? e) });
  }
};`;

interface Reponse<R> {
  id: number;
  resultat?: R;
  err?: string;
}

interface Attente<R> {
  suite(r: R): void;
  echec(e: Error): void;
}

interface Fil<A extends unknown[], R> {
  (...demande: A): Promise<R>;
  /** Starts the thread ahead: that takes long while much is being loaded. */
  eveille(): void;
}

type Outil = (...args: never[]) => unknown;

/**
 * `fait`, run beside the page. It starts from its own text, so it may use nothing from outside but its
 * first arguments, the functions `outils`, which may use nothing either. Where there are no threads it
 * runs here.
 */
export function dansUnFil<O extends Outil[], A extends unknown[], R extends object>(
  fait: (...args: [...O, ...A]) => Promise<R>,
  ...outils: O
): Fil<A, R> {
  /** Not tried yet or at rest, running, or not to be had for as long as the page lives. */
  let fil: Worker | null | undefined;
  let numero = 0;
  let repos: ReturnType<typeof setTimeout> | undefined;
  const attente = new Map<number, Attente<R>>();

  function repond({ data: { id, resultat, err } }: MessageEvent<Reponse<R>>): void {
    const demande = attente.get(id);
    attente.delete(id);
    if (resultat) demande?.suite(resultat);
    else demande?.echec(new Error(err));
    dort();
  }

  function dort(): void {
    clearTimeout(repos);
    repos = setTimeout(() => {
      if (attente.size) return;
      fil?.terminate();
      fil = undefined;
    }, REPOS_MS);
  }

  function perdu(e: unknown): void {
    muet(e, 'fil');
    fil = null;
    for (const { echec } of attente.values()) echec(new Error('fil perdu'));
    attente.clear();
  }

  function ouvre(): Worker | null {
    if (typeof Worker === 'undefined' || typeof OffscreenCanvas === 'undefined') return null;
    try {
      const texte = `const fait = ${fait};\nconst outils = [${outils.join(',\n')}];\n${PROGRAMME}`;
      const adresse = URL.createObjectURL(new Blob([texte], { type: 'text/javascript' }));
      const ouvert = new Worker(adresse);
      URL.revokeObjectURL(adresse);
      ouvert.onmessage = repond;
      ouvert.onerror = perdu;
      return ouvert;
    } catch (e) {
      muet(e, 'fil');
      return null;
    }
  }

  function eveille(): Worker | null {
    if (fil === undefined) fil = ouvre();
    if (fil) dort();
    return fil;
  }

  const demande = (...demande: A): Promise<R> => {
    const ouvert = eveille();
    if (!ouvert) return fait(...outils, ...demande);
    return new Promise((suite, echec) => {
      numero += 1;
      attente.set(numero, { suite, echec });
      ouvert.postMessage({ id: numero, demande });
    });
  };
  return Object.assign(demande, { eveille });
}
