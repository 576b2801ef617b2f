// Where the picture of a shadow tile is found.

export interface FicheTuiles {
  /** In every tile's address, so that no old picture is taken from a cache. */
  v?: number;
  /** Form of the pictures, "webp" or "png", and of single ones by their numbers ("3,5"). */
  format?: string;
  formats?: Record<string, string>;
}

const estWebp = (fiche: FicheTuiles | null, cle: string): boolean =>
  (fiche?.formats?.[cle] ?? fiche?.format) === 'webp';

/** Absolute address of a tile: who decodes it has no page from which to start. */
export function adresseTuileOmbre(
  dossier: string,
  fiche: FicheTuiles | null,
  x: number,
  z: number,
  base: string,
): string {
  const fin = estWebp(fiche, `${x},${z}`) ? 'webp' : 'png';
  return new URL(`${dossier}ombres-${x}${z}.${fin}?t=${fiche?.v ?? 0}`, base).href;
}
