// The eagle. It doesn’t fly yet.

/** Each image. */
export function updateAigle(_dt: number): void {}
