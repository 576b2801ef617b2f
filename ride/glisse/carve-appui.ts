// How far the sled leans on its edge, and how fast.

import { lerpv } from '../../commun/calcul';

/**
 * One step of the lean toward `steer`. It moves slower while the player asks for the other edge:
 * a sled has to come upright first.
 */
export function carveLeanPas(
  lean: number,
  steer: number,
  leanMax: number,
  rate: number,
  changeK = 1,
): number {
  const r = steer * lean < 0 ? rate * changeK : rate;
  return lerpv(lean, steer * leanMax, r);
}
