// The sled's headlight.

/** Builds the headlight under the rider, once. */
export function buildHeadlight(): void {}

/** Each image: the beam shows in snowfall and fog. */
export function _phareMaj(): void {}
