// The sled's headlight.

/** Builds the headlight under the rider, once. Neutral: no headlight. */
export function buildHeadlight(): void {}

/** Each image: the beam shows in snowfall and fog. Neutral: no headlight. */
export function _phareMaj(): void {}
