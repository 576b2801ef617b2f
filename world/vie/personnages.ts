// Characters who sit at the summit.
import type { recObjet } from '../objets/etat-objets';

/**
 * Seats a character at a map point, adds it to the placed objects and answers it.
 * Neutral: nobody sits there.
 */
export function _spawnMavineRec(
  _u: number,
  _v: number,
  _echelle: number,
  _cap: number,
  _type = 'mavine',
  _modele = './assets/models/Mavine.glb',
): recObjet | null {
  return null;
}

/** Each image. Neutral: nobody sits there. */
export function personnagesMaj(_dt: number): void {}
