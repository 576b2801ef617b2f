// Vertical half of a simulation step: the sled follows the snow, leaves it, flies and lands.

import { etatLuge } from '../glisse/etat-luge';

/** `gy` is the ground that carries the sled at its new place (`solKickU`). */
export function vstep(gy: number): void {
  etatLuge.ry = etatLuge.prevGroundY = gy;
}
