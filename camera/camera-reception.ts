// Looks down toward the landing during a flight. Neutral until that rule stands.

/** Look-down to take from the aim, in radians. */
export function _camRecMaj(): number {
  return 0;
}
