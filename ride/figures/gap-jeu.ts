// Obstacles cleared during a flight. None counts yet.

/** Forgets the obstacles of the flight under way. */
export function _gapRaz(): void {}
