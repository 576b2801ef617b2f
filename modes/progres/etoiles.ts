// The stars of a game: those of a saved one, or none yet.
import { muet } from '../../commun/muet';
import { applyNeonChoice } from './choix-apparence';
import { etoilesRevues } from './etoiles-dessin';
import { chasseEcrit } from './etoiles-trouvees';
import { hudChasseMaj } from './hud-etoiles';

/** Counter and looks follow the stars found. */
export function chasseMontre(): void {
  hudChasseMaj();
  try {
    applyNeonChoice();
  } catch (e) {
    muet(e, 'chasse:apparence');
  }
}

/** Replaces the stars found by those of a saved game, or by none; false when they aren't stored. */
export function chasseCharge(masque: unknown): boolean {
  const ecrit = chasseEcrit(masque);
  etoilesRevues();
  chasseMontre();
  return ecrit;
}
