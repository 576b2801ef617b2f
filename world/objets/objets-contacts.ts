// What a placed object means to a sled that meets it: an obstacle, a rail, a ridge to slide on.
import type { recObjet } from './etat-objets';

/**
 * Measures a seated object and registers what it stops or carries.
 * Neutral: objects stop nothing and carry nothing.
 */
export function enregistreContacts(_rec: recObjet): void {}
