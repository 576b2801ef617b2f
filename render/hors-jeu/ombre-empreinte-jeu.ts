// Marks baked shadows with the files from which they were baked, so that an author hears when those have
// changed since. Reads several megabytes: never for players, whose files arrive together.
import { muet } from '../../commun/muet';
import { DECOR_SOURCES } from '../../terrain/secteurs/decors-experimentaux';
import { moonDir } from '../ciel/lumiere-nuit';

interface Source {
  url: string;
  /** Without it no mark can be made; the absence of another counts like its content. */
  obligatoire: boolean;
}

const fichiers = (obligatoire: boolean, ...urls: string[]): Source[] =>
  urls.map((url) => ({ url: `./${url}`, obligatoire }));

/** The order is part of the mark. */
export const OMBRES_SOURCES: readonly Source[] = [
  ...fichiers(
    true,
    'edits/Vuriziv-id-ozoz-A2.json',
    'assets/img/Relief/sol.json',
    'assets/img/Relief/sol.png',
    'assets/img/Relief/relief-pistes-cuit.json',
    'assets/img/Relief/relief-pistes-cuit.png',
  ),
  ...fichiers(
    false,
    'assets/img/Relief/foret.png',
    'edits/formes-relief.json',
    'assets/img/Relief/retouche.png',
    'assets/img/Relief/pistes.json',
    'assets/img/Relief/pistes.png',
    'assets/img/Relief/haies-gomme.json',
    'assets/img/Relief/filets-gomme.json',
  ),
  ...DECOR_SOURCES,
];

/** Bytes of a file as it is now; null when there is none. */
async function lisSource(url: string): Promise<Uint8Array | null> {
  const reponse = await fetch(`${url}?t=${Date.now()}`, {
    cache: 'no-store',
    signal: AbortSignal.timeout(15_000),
  });
  if (reponse.status === 404) return null;
  if (!reponse.ok) {
    throw new Error(`Lecture des ombres impossible : ${url} (HTTP ${reponse.status})`);
  }
  return new Uint8Array(await reponse.arrayBuffer());
}

interface Reglage {
  sources: readonly Source[];
  lune(): { x: number; y: number; z: number };
  lire?(url: string): Promise<Uint8Array | null>;
}

/**
 * A function that answers the mark of `sources` and of the moon, remembered until it is asked to
 * `actualise`. Whoever asks meanwhile shares the reading.
 */
export function creeEmpreinteOmbres({ sources, lune, lire = lisSource }: Reglage) {
  async function calcule(): Promise<string> {
    let h = 0x811c9dc5;
    const mele = (octet: number): void => {
      h = Math.imul(h ^ octet, 0x01000193);
    };
    const dis = (texte: string): void => {
      for (let i = 0; i < texte.length; i++) {
        mele(texte.charCodeAt(i) & 255);
        mele(texte.charCodeAt(i) >> 8);
      }
    };
    dis('ombres-v2');
    for (const { url, obligatoire } of sources) {
      const octets = await lire(url);
      if (octets) {
        dis(`|source:${url}:${octets.length}:`);
        octets.forEach(mele);
      } else if (obligatoire) throw new Error(`Source des ombres absente : ${url}`);
      else dis(`|absent:${url}`);
    }
    const { x, y, z } = lune();
    dis(`|lune:${[x, y, z].map((v) => v.toFixed(4))}`);
    return `v2:${(h >>> 0).toString(16).padStart(8, '0')}`;
  }

  let connue: string | null = null;
  let enCours: Promise<string> | null = null;
  return async (actualise = false): Promise<string> => {
    if (actualise) connue = null;
    if (connue) return connue;
    enCours ??= calcule().finally(() => {
      enCours = null;
    });
    connue = await enCours;
    return connue;
  };
}

const empreinte = creeEmpreinteOmbres({ sources: OMBRES_SOURCES, lune: () => moonDir });

/** Why the last mark could not be made. */
export let ocuEmpRaison: string | null = null;

/** The mark of today's files; null when one of them can't be read. */
export async function ocuEmpreinte(actualise = false): Promise<string | null> {
  try {
    ocuEmpRaison = null;
    return await empreinte(actualise);
  } catch (e) {
    ocuEmpRaison = (e as Error).message;
    muet(e, 'ombres:empreinte');
    return null;
  }
}
