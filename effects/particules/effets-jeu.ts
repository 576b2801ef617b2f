// Flames of the GO.

/** Neutral: no flame. */
export function goFlameBurst(): void {}

/** Neutral: no flame. */
export function updateGoFlames(_dt: number): void {}
