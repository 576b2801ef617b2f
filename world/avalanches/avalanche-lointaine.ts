// Rumble of avalanches far away. All is quiet yet.

/** Each image. */
export function _avalLointaineMaj(_dt: number): void {}
