// Reads the images whose pixels are heights, with their descriptors. Tools without a page inject
// their grids instead.
import { dansUnFil } from '../../commun/fil';

/** A square grid of values, row by row from the smallest z, and its side. */
export interface Grille<T extends ArrayLike<number> = Float32Array> {
  n: number;
  d: T;
}

/** An image of this side takes 256 MB while it is read. */
const COTE_MAX = 8192;

/** The descriptor at `url` when all `cles` are finite numbers there; null otherwise. */
export async function litFiche<K extends string>(
  url: string,
  cles: readonly K[],
): Promise<(Record<K, number> & { date?: unknown; n?: unknown; sculpts?: unknown }) | null> {
  if (typeof document === 'undefined') return null;
  try {
    const reponse = await fetch(url, { cache: 'no-store' });
    if (!reponse.ok) return null;
    const fiche = await reponse.json();
    return cles.every((cle) => Number.isFinite(fiche?.[cle])) ? fiche : null;
  } catch {
    return null;
  }
}

/** A square picture as `decode` reads it. Runs beside the page. */
async function lis<D, A extends unknown[]>(
  decode: (px: Uint8ClampedArray, ...reglages: A) => D,
  fichier: Blob,
  cote: unknown,
  coteMax: number,
  reglages: A,
): Promise<{ n: number; d: D }> {
  const image = await createImageBitmap(fichier, {
    colorSpaceConversion: 'none',
    premultiplyAlpha: 'none',
  });
  const { width: n, height } = image;
  if (n !== height || n < 2) throw new Error('image non carrée');
  if (n !== (cote ?? n) || n > coteMax) throw new Error(`image de ${n} pixels de côté`);
  const toile = new OffscreenCanvas(n, n);
  const pinceau = toile.getContext('2d', { willReadFrequently: true })!;
  pinceau.drawImage(image, 0, 0);
  image.close();
  return { n, d: decode(pinceau.getImageData(0, 0, n, n).data, ...reglages) };
}

type Lecteur<D, A extends unknown[]> = (
  url: string,
  cote?: unknown,
  ...reglages: A
) => Promise<{ n: number; d: D } | null>;

/**
 * Reads square pictures without transparency, byte for byte as written (R, G, B, 255), through `decode`,
 * which may use nothing from outside. The reader answers null where there is no picture; it fails when
 * there is one that can't serve, or whose side isn't the expected one.
 */
export function lecteur<D, A extends unknown[]>(
  decode: (px: Uint8ClampedArray, ...reglages: A) => D,
): Lecteur<D, A> {
  const fil = dansUnFil(lis<D, A>, decode);
  return async (url, cote, ...reglages) => {
    if (typeof document === 'undefined') return null;
    fil.eveille();
    const reponse = await fetch(url).catch(() => null);
    if (!reponse?.ok) return null;
    return fil(await reponse.blob(), cote, COTE_MAX, reglages);
  };
}

export const litPixels = lecteur((px) => px);

/** Heights of 16-bit pixels (red, then green) between `lo` and `hi`. */
export function decode16(px: Uint8ClampedArray, lo: number, hi: number): Float32Array {
  const pas = (hi - lo) / 65535;
  const d = new Float32Array(px.length / 4);
  for (let k = 0; k < d.length; k++) d[k] = lo + (px[4 * k] * 256 + px[4 * k + 1]) * pas;
  return d;
}

export const litHauteurs = lecteur(decode16);
