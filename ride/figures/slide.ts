// Rails to slide on: which placed models they are, and how far they show.
import { genre } from '../../world/objets/genres';

/** Depth in metres to which a rail is sunk, and what then stands out of the snow. */
export const RAIL_ENFONCE = 2;
export const RAIL_DESSUS_M = 0.8;

export function estRail(type: unknown): boolean {
  return genre(type).rail === true;
}
