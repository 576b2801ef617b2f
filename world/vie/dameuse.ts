// Groomers that roam the pistes. There are none yet.

/** Each image. */
export function majDameuses(_dt: number): void {}
