// How far the sled leans on its edge, and how fast.

/** Full lean in radians (41°). */
export const G2_LEAN_MAX = 0.72;

/** Whoever shows the lean divides `carveLean` by this: the result is 1 at full lean. */
export function _leanMax(): number {
  return G2_LEAN_MAX;
}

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
  return lean + (steer * leanMax - lean) * r;
}
