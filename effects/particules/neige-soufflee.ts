// Puffs, powder rings and snow blown off crests.

/** Neutral: no puff. */
export function updatePowder(_dt: number): void {}

/** Neutral: no puff. */
export function spawnPowderRing(): void {}

/** Neutral: no puff. */
export function updateCrestSpindrift(_dt: number): void {}
