// What the sinking remembers from image to image.

import { wX, wZ } from '../../commun/coordonnees';
import { _surPietine } from '../../world/neige/neige-tassee';
import { _dameeAt } from '../../world/pistes/pistes-grille';
import { etatLuge } from '../glisse/etat-luge';
import { etatEnfoncement } from './enfoncement';

/** Seconds in which the sled comes out of the powder at the edge of a piste. */
const PASSAGE_S = 0.25;

/** Once an image while the game runs, never more: the sinking itself is read many times. */
export function _majSinkDamee(dt: number): void {
  const e = etatEnfoncement;
  const { rx, rz } = etatLuge;
  const damee = Math.max(_dameeAt(rx, rz), _surPietine(wX(rx), wZ(rz)));
  e._sinkDamLisse += (damee - e._sinkDamLisse) * Math.min(1, dt / PASSAGE_S);
}
