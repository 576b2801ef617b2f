// Avalanches. No corridor releases any yet.

/** Makes every corridor ready for a new descent. */
export function avalancheArme(): void {}
