// Moon flare, glows behind ridges, heat over the fire.

/** Neutral: no flare, no glow. */
export function buildMoonExtras(): void {}

/** Neutral: no flare, no glow. */
export function updateExtras(_dt: number): void {}
