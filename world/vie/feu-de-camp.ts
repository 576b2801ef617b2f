// Summit campfire.

/** Lights a campfire at a map point; without one, 3 m beside the summit. Neutral: no fire. */
export function buildCampfire(_u?: number, _v?: number): void {}

/** Each image: flames and their light flicker with `t`, the clock in seconds. Neutral: no fire. */
export function updateCampfireFire(_t: number): void {}
