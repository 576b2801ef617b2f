// Placed clouds and their shadows.

/** Neutral: no cloud. */
export function updateClouds(): void {}
