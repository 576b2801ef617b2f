// What the sinking remembers from image to image.

import { wX, wZ } from '../../commun/coordonnees';
import { etatEnfoncement } from '../../effects/traces/enfoncement';
import { etatLuge } from '../../etat/etat-luge';
import { glaceNue } from '../../terrain/neige/glace-ici';
import { surPietine } from '../../terrain/neige/neige-tassee';
import { dameeAt } from '../../terrain/pistes/pistes-grille';

/** Seconds in which the sled comes out of the powder at the edge of a piste or of ice. */
const PASSAGE_S = 0.25;

/** Once an image while the game runs, never more: the sinking itself is read many times. */
export function majSinkDamee(dt: number): void {
  const e = etatEnfoncement;
  const { rx, rz } = etatLuge;
  const damee = Math.max(dameeAt(rx, rz), surPietine(wX(rx), wZ(rz)), glaceNue(rx, rz));
  e.sinkDamLisse += (damee - e.sinkDamLisse) * Math.min(1, dt / PASSAGE_S);
}
