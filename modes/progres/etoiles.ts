// Star hunt. No star stands yet, but those that a saved game holds are kept.
import { muet } from '../../commun/muet';
import { CHASSE_KEY, chasseNorm, etatChasse } from './etoiles-trouvees';

/** Replaces the stars found by those of a saved game, or by none. */
export function chasseCharge(masque: unknown): void {
  etatChasse._chasseMask = chasseNorm(masque);
  try {
    localStorage.setItem(CHASSE_KEY, etatChasse._chasseMask);
  } catch (e) {
    muet(e, 'chasse:ecriture');
  }
}
