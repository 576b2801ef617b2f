// Which placed objects are full volumes, to be hit as the box that is measured on them. Waiting: the
// game asks `genre` itself.
import { genre } from '../../terrain/objets/genres';

/** Asked like a pattern. */
export const SOLID_TYPES = { test: (type: unknown): boolean => genre(type).solide === true };
