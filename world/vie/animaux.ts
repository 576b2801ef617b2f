// Animals beside the slope. There are none yet.

/** Moves the animals to the axis of the current slope. */
export function replaceLesBetes(): void {}

/** Each image. */
export function updateAnimals(_dt: number): void {}
