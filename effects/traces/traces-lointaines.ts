// Tracks farther away.

export function updateSkiTracks(): void {}
