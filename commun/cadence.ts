// What is shown follows the ride by shares of the way: they are tuned per sixtieth of a second.
// These laws play them over an image of any length, so that every screen shows the same picture.
import { lerpv } from './calcul';

/** Share of the way that is done in `n` sixtieths. */
export function partEn(n: number, part: number): number {
  return 1 - (1 - part) ** n;
}

/**
 * Where `valeur` stands after `n` sixtieths behind a target that went evenly from `avant` to
 * `cible` meanwhile. With one sixtieth it is plainly `part` of the way to `cible`.
 */
export function suitEn(
  n: number,
  valeur: number,
  avant: number,
  cible: number,
  part: number,
): number {
  // Behind a steady target it trails by a steady distance.
  const traine = (((cible - avant) / n) * (1 - part)) / part;
  return cible - traine + (valeur - avant + traine) * (1 - part) ** n;
}

/** `v` after `dt` seconds on its way to `but`, which it nears in about `tau` seconds. */
export function rapproche(v: number, but: number, dt: number, tau: number): number {
  return lerpv(v, but, 1 - Math.exp(-dt / tau));
}
