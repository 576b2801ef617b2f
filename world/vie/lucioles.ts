// Fireflies. There are none yet.
import type { recObjet } from '../objets/etat-objets';

/** Moves the start fireflies to the axis of the current slope. Neutral: no firefly. */
export function _placeSpiritsOnAxis(): void {}

/** Adds a swarm at a map point to the placed objects, and answers it. Neutral: no firefly. */
export function _spawnLuciolesRec(
  _u: number,
  _v: number,
  _echelle: number,
  _cap: number,
): recObjet | null {
  return null;
}

/** Each image. Neutral: no firefly. */
export function updateSnowSpirits(_dt: number): void {}
