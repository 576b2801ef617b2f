// Are the author's tools open here? The place where the page is served from decides, and a
// stored switch can force either answer. The player's own windows never open them.

/** "1" opens, "0" closes; anything else leaves the decision to the place. */
export const CLE_MODE_AUTEUR = 'crivane.dev';

/** Page address of the installed window, and of the one that runs in a Chromium. */
const SCHEME_JEU = 'crivane:';
const HOTE_JEU = 'game.crivane.invalid';

/** An empty host is a page opened from a file. */
const HOTES_AUTEUR: readonly string[] = ['localhost', '127.0.0.1', '[::1]', ''];

type Adresse = Pick<Location, 'protocol' | 'hostname'>;

/** Is this the game's own window, which has no keys, tabs or menus of a browser? */
export function fenetreJoueur({ protocol, hostname }: Adresse): boolean {
  return protocol === SCHEME_JEU || hostname?.toLowerCase() === HOTE_JEU;
}

/** What a player does to have everything loaded anew. */
export function consigneRecharge(adresse: Adresse | undefined = globalThis.location): string {
  return adresse && fenetreJoueur(adresse) ? 'Relance le jeu' : 'Recharge la page';
}

/** Is the page served from the author's own machine? Not without a page. */
export function estMachineAuteur(adresse: Adresse | undefined = globalThis.location): boolean {
  if (!adresse || fenetreJoueur(adresse)) return false;
  return HOTES_AUTEUR.includes((adresse.hostname ?? '').toLowerCase());
}

/** Does the local server answer here? Whatever a stored switch says: it decides nothing about files. */
export function serveurLocal(adresse: Adresse = location): boolean {
  return estMachineAuteur(adresse) || /^(192\.168|10\.\d+)\.\d+\.\d+$/.test(adresse.hostname ?? '');
}

/** Asked at each use, never kept: the stored switch acts at once. */
export function modeAuteurActif(
  adresse: Adresse = location,
  stockage: () => Pick<Storage, 'getItem'> = () => localStorage,
): boolean {
  if (fenetreJoueur(adresse)) return false;
  try {
    const force = stockage().getItem(CLE_MODE_AUTEUR);
    if (force === '1' || force === '0') return force === '1';
  } catch {
    // A store that can't be read has no opinion.
  }
  return estMachineAuteur(adresse);
}
