// Roof ridges that the sled can slide on. None is measured yet.
import type { recObjet } from '../../world/objets/etat-objets';

/** Takes in the ridge of a house that stands in its last place. Neutral: no ridge is known. */
export function faitageEnregistre(_rec: recObjet): void {}

/** World height of the roof of a house at x, z in metres; null beside it. Neutral: no roof. */
export function dessusToit(_rec: recObjet, _x: number, _z: number): number | null {
  return null;
}
