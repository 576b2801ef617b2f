// Looks down toward the landing during a flight.

/** Look-down in radians to take from the aim; arguments are those of `_camAntMaj`. Neutral: 0. */
export function _camRecMaj(
  _visee: number,
  _fovV: number,
  _versLugeur: number,
  _dt: number,
): number {
  return 0;
}
