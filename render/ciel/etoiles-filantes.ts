// Shooting stars.

/** Neutral: no shooting star. */
export function updateShoots(_dt: number): void {}

/** Neutral: no shooting star. */
export function updateFilantes(_dt: number): void {}
