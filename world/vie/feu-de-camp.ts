// Summit campfire.

/** Lights the campfire at a map point. */
export function buildCampfire(_u: number, _v: number): void {}

/** Each image: flames, embers and their light. */
export function updateCampfireFire(_dt: number): void {}
