// Coloured outlines of sled and decor, off.

export function contoursColoresMaj(): void {}
