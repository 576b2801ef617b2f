// Look that the player chose among those that his stars have unlocked: one neon colour at most, the
// sled of glass, and the day over the mountain.

import { muet } from '../../commun/muet';
import { etatJeu } from '../../etat/etat-jeu';
import { appliqueModeJour } from '../../render/ciel/mode-jour';
import { setNeonColor, setSledGlass, setSledNeon } from '../../ride/lugeur/luge-aspect';
import { etatLugeur } from '../../ride/lugeur/lugeur';
import { type Apparence, NEON_PALETTE, neonUnlocked } from './apparence-luge';

export const reglages = {
  /** The choice of the day outlives a game that hasn't unlocked it. */
  ENABLE_JOUR_CHOIX_PERSISTANT: true,
};

function lit(cle: string): string {
  try {
    return localStorage.getItem(`crivane.${cle}`) ?? '';
  } catch (e) {
    muet(e, `apparence:${cle}`);
    return '';
  }
}

function ecrit(cle: string, valeur: string | boolean): void {
  try {
    localStorage.setItem(
      `crivane.${cle}`,
      typeof valeur === 'string' ? valeur : valeur ? '1' : '0',
    );
  } catch (e) {
    muet(e, `apparence:${cle}`);
  }
}

export const etatApparence = {
  /** Colour of the neon: "green", "yellow", "pink", or none. */
  neonChoice: '',
  glassChosen: false,
  jourChoisi: false,
};

/** Takes the stored choice. Once, after a first start has written its own. */
export function apparenceCharge(): void {
  // A colour of older versions.
  if (lit('neonChoice') === 'cyan') ecrit('neonChoice', 'green');
  etatApparence.neonChoice = lit('neonChoice');
  etatApparence.glassChosen = lit('glassChosen') === '1';
  etatApparence.jourChoisi = lit('jourChoisi') === '1';
}

/** The player wears it now. */
export function apparencePortee({ key, seul }: Apparence): boolean {
  if (!neonUnlocked(key)) return false;
  if (seul === 'glass') return etatApparence.glassChosen;
  return seul === 'jour' ? etatApparence.jourChoisi : etatApparence.neonChoice === key;
}

/**
 * Dresses sled and mountain as chosen. Call it when the stars found, the game or the sled have
 * changed: what is locked is taken off, and forgotten until the next start.
 */
export function applyNeonChoice(): void {
  const neon = NEON_PALETTE.find((a) => !a.seul && apparencePortee(a));
  if (neon) setNeonColor(neon.col);
  else etatApparence.neonChoice = '';
  setSledNeon(neon !== undefined);
  etatApparence.glassChosen &&= neonUnlocked('glass');
  setSledGlass(etatApparence.glassChosen, etatLugeur.riderLuge);
  const jour = etatApparence.jourChoisi && neonUnlocked('jour');
  if (!reglages.ENABLE_JOUR_CHOIX_PERSISTANT) etatApparence.jourChoisi = jour;
  if (jour === etatJeu.ENABLE_MODE_JOUR) return;
  try {
    appliqueModeJour(jour);
  } catch (e) {
    muet(e, 'apparence:jour');
  }
}

/** The player picks a look, or takes off the one that he picks again. A locked one stays locked. */
export function chooseNeon(key: string): void {
  const apparence = NEON_PALETTE.find((a) => a.key === key);
  if (!apparence || !neonUnlocked(key)) return;
  const met = !apparencePortee(apparence);
  if (apparence.seul === 'glass') {
    etatApparence.glassChosen = met;
    ecrit('glassChosen', met);
  } else if (apparence.seul === 'jour') {
    etatApparence.jourChoisi = met;
    ecrit('jourChoisi', met);
  } else {
    etatApparence.neonChoice = met ? key : '';
    ecrit('neonChoice', etatApparence.neonChoice);
  }
  applyNeonChoice();
}
