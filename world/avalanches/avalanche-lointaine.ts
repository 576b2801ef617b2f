// Rumble of avalanches far away. All is quiet yet.

/** Each image. Neutral: all is quiet. */
export function _avalLointaineMaj(_dt: number): void {}
