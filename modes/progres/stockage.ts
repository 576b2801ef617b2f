// The game's values in the browser's store, as JSON. What can't be read counts as absent.
import { muet } from '../../commun/muet';

/** The value stored under `cle`, undefined when there is none. */
export function lisJson(cle: string): unknown {
  try {
    const texte = localStorage.getItem(cle);
    return texte ? JSON.parse(texte) : undefined;
  } catch (e) {
    muet(e, `lecture:${cle}`);
    return undefined;
  }
}

/** Stores the value; false when the store is full. */
export function ecrisJson(cle: string, valeur: unknown): boolean {
  try {
    localStorage.setItem(cle, JSON.stringify(valeur));
    return true;
  } catch (e) {
    muet(e, `ecriture:${cle}`);
    return false;
  }
}
