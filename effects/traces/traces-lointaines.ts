// Tracks farther away.

/** Neutral: no track. */
export function updateSkiTracks(): void {}
