// Heading of the wind.

/** Unit heading of the wind on the ground. It doesn't turn yet. */
export const WIND_DIR = { x: 1, z: 0 };

/** Neutral: it never turns. */
export function majVentDirection(_dt: number): void {}
