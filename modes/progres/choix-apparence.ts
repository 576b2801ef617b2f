// Look of the sled that the player chose. Sleds have one look yet, but the choice is kept.
import { muet } from '../../commun/muet';

function lit(cle: string): string {
  try {
    return localStorage.getItem(cle) ?? '';
  } catch (e) {
    muet(e, `apparence:${cle}`);
    return '';
  }
}

export const etatApparence = {
  /** Colour of the neon: "green", "yellow", "pink", or none. */
  _neonChoice: '',
  _glassChosen: false,
};

/** Takes the stored choice. Once, after a first start has written its own. */
export function apparenceCharge(): void {
  etatApparence._neonChoice = lit('crivane.neonChoice');
  etatApparence._glassChosen = lit('crivane.glassChosen') === '1';
}

/** Dresses the sled as chosen. Neutral: the sled keeps the look of its model. */
export function applyNeonChoice(): void {}
