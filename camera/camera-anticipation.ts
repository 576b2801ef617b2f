// Looks toward the relief ahead on the ground.

/**
 * Tilt in radians to add to the aim `visee`. `fovV` is the vertical field in radians, `versLugeur`
 * the pitch to the rider's bust; the displayed sled is at x, z in metres, the camera looks along
 * `cap`, and `dt` is its step in seconds. Neutral: 0.
 */
export function _camAntMaj(
  _visee: number,
  _fovV: number,
  _versLugeur: number,
  _x: number,
  _z: number,
  _cap: number,
  _dt: number,
): number {
  return 0;
}
