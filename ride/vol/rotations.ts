// Spins in the air and riding backwards. The rider only rides forward yet.

export const reglages = {
  ENABLE_TRICK_360: true,
  ENABLE_SWITCH: true,
  /** How near to a half-turn a rotation must end, in half-turns. */
  SWITCH_TOL: 0.22,
  /** Least rotation that is meant, in radians. */
  SWITCH_SORTIE: 0.6,
};

/** Turns the drawn rider to the stance `cible` (0 forward, 1 backwards) from where he is. */
export function _switchVers(_cible: number): void {}

/**
 * Gives `angle` (radians of drawn rotation) to the stance, so that the rider doesn't jump when a
 * flight, a rail or a fall ends; he then eases to the stance in force.
 */
export function switchRecoit(_angle: number): void {}

/**
 * Once an image, in a pause too: turns the drawn rider toward the way that he rides. `maintenant`
 * is in milliseconds; the turn keeps its own clock. Neutral: he only rides forward.
 */
export function _switchImage(_maintenant: number): void {}
