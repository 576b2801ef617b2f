// Animals beside the slope. There are none yet.

/** Moves the animals to the axis of the current slope. Neutral: no animal. */
export function replaceLesBetes(): void {}

/** Each image. Neutral: no animal. */
export function updateAnimals(_dt: number): void {}
