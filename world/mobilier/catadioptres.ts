// Reflectors on the poles, which flash in the headlight. There are none yet.

/** Each image. */
export function majCatadioptres(_dt: number): void {}
