// Windsocks.
import type { recObjet } from '../objets/etat-objets';

/** Lets a placed windsock turn and droop with the wind. */
export function mancheAttache(_manche: recObjet): void {}

/** Each image; `force` of the wind is 0 to 1. */
export function manchesMaj(_dt: number, _force: number): void {}
