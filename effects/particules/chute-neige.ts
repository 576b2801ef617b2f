// Falling snow. The sky is clear.

/** Neutral: no snow falls. */
export function majChuteNeige(_dt: number): void {}

/** Neutral: no streak. */
export function updateWindStreaks(): void {}
