// Which stars are found in the game in progress.
import { muet } from '../../commun/muet';

export const CHASSE_TOTAL = 50;
export const CHASSE_KEY = 'crivane.chasse';

/** Fifty characters, "1" for each star found; anything else in `v` counts as not found. */
export function chasseNorm(v: unknown): string {
  const texte = typeof v === 'string' ? v : '';
  return Array.from({ length: CHASSE_TOTAL }, (_, i) => (texte[i] === '1' ? '1' : '0')).join('');
}

function lit(): unknown {
  try {
    return localStorage.getItem(CHASSE_KEY);
  } catch (e) {
    muet(e, 'chasse:lecture');
    return null;
  }
}

export const etatChasse = { _chasseMask: chasseNorm(lit()) };
