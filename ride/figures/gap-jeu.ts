// Obstacles cleared during a flight. None counts yet.

/** Forgets the obstacles of the flight under way. Neutral: nothing was cleared. */
export function _gapRaz(): void {}
