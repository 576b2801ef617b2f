// Clears the tracks at a start.

/** Neutral: no track. */
export function resetTrace(): void {}
