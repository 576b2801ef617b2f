// Looks toward the relief ahead on the ground. Neutral until that rule stands.

/** Tilt to add to the aim, in radians. */
export function _camAntMaj(): number {
  return 0;
}
