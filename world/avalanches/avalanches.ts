// Avalanches. No corridor releases any yet.

/** Makes every corridor ready for a new descent. Neutral: no avalanche. */
export function avalancheArme(): void {}

/**
 * Each image: avalanches run beside the simulation steps. `dt` is the image's measured length,
 * already shortened by slow motion.
 * Neutral: no avalanche.
 */
export function updateAvalanches(_dt: number): void {}
