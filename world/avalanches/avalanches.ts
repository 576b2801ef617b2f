// Avalanches. No corridor releases any yet.

/** Makes every corridor ready for a new descent. */
export function avalancheArme(): void {}

/** Each image, on its measured length: avalanches run beside the simulation steps. */
export function updateAvalanches(_dt: number): void {}
