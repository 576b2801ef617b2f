// Still decor whose matrices rest until it moves. None rests yet.

/** Puts the still objects of the scene to sleep. */
export function endortDecor(): void {}
