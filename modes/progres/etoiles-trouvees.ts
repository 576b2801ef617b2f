// Which stars are found in the game in progress. A star is known by its number, so a saved game
// holds good as long as the stars keep their places.
import { muet } from '../../commun/muet';

export const reglages = {
  /** Off, no star stands and every reward stays locked. */
  ENABLE_CHASSE: true,
};

export const CHASSE_TOTAL = 50;
/** A reward at each multiple. */
export const CHASSE_PAR_PALIER = 10;
const CHASSE_KEY = 'crivane.chasse';

/** Fifty characters, "1" for each star found. */
export function chasseNorm(v: unknown): string {
  const texte = typeof v === 'string' ? v.replace(/[^01]/g, '') : '';
  return texte.padEnd(CHASSE_TOTAL, '0').slice(0, CHASSE_TOTAL);
}

/** The stars that either holds. */
export function chasseUnion(a: unknown, b: unknown): string {
  const autre = chasseNorm(b);
  return chasseNorm(a).replace(/0/g, (_zero, i: number) => autre[i]);
}

function lit(): unknown {
  try {
    return localStorage.getItem(CHASSE_KEY);
  } catch (e) {
    muet(e, 'chasse:lecture');
    return null;
  }
}

export const etatChasse = { chasseMask: chasseNorm(lit()) };

/** Makes `masque` the stars found, and stores it; false when the store refuses. */
export function chasseEcrit(masque: unknown): boolean {
  etatChasse.chasseMask = chasseNorm(masque);
  try {
    localStorage.setItem(CHASSE_KEY, etatChasse.chasseMask);
    return true;
  } catch (e) {
    muet(e, 'chasse:ecriture');
    return false;
  }
}

/** How many stars a game has found, whatever its save holds. */
export function chasseCompte(masque: unknown): number {
  return chasseNorm(masque).replaceAll('0', '').length;
}

export function chasseTrouves(): number {
  return chasseCompte(etatChasse.chasseMask);
}

/** Stars that count towards rewards. */
export function etoilesAcquises(): number {
  return reglages.ENABLE_CHASSE ? chasseTrouves() : 0;
}
