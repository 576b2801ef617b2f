// Snow of each landing.

/**
 * `vNormal`: speed into the snow in m/s; `contact`: weight of the contact, 0 to 1.
 * Neutral: no snow flies.
 */
export function receptionNeige(_vNormal: number, _contact: number): void {}

/** Neutral: no snow flies. */
export function burstLanding(_intensity: number, _spread?: number): void {}
