// The eagle. It doesn’t fly yet.

/** Each image. Neutral: no eagle. */
export function updateAigle(_dt: number): void {}
