// Spins in the air and riding backwards. The rider only rides forward yet.

/** Once an image: turns the drawn rider toward the way that he rides. */
export function _switchImage(_dt: number): void {}
