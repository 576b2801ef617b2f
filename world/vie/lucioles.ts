// Fireflies. There are none yet.

/** Moves the start fireflies to the axis of the current slope. */
export function _placeSpiritsOnAxis(): void {}
