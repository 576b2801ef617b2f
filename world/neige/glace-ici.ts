// Is there ice at this point?

/** 0 on snow, 1 on the middle of an ice plate. Neutral: no ice. */
export function _iceFactorAt(_u: number, _v: number): number {
  return 0;
}
