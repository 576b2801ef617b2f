// Spins in the air and riding backwards. The rider only rides forward yet.

/**
 * Once an image, in a pause too: turns the drawn rider toward the way that he rides. `maintenant`
 * is in milliseconds; the turn keeps its own clock. Neutral: he only rides forward.
 */
export function _switchImage(_maintenant: number): void {}
