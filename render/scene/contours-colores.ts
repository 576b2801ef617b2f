// Coloured outlines of sled and decor, off.

/** Neutral: no outline. */
export function contoursColoresMaj(): void {}
