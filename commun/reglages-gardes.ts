// Settings on their way into the store. One that finds it full waits, and is stored with the next
// setting or saved game that finds room.
import { muet } from './muet';

const attente = new Map<string, string>();

/** Stores a setting's text, now or once there is room. */
export function gardeReglage(cle: string, texte: string): void {
  attente.set(cle, texte);
  gardeAttente();
}

/** Stores what waits; false while there is no room for it. */
export function gardeAttente(): boolean {
  for (const [cle, texte] of attente) {
    try {
      localStorage.setItem(cle, texte);
      attente.delete(cle);
    } catch (e) {
      muet(e, `reglages:${cle}`);
    }
  }
  return attente.size === 0;
}
