// Dust that trails after a take-off.

/** Called when the sled leaves the snow. Neutral: no dust. */
export function _neigeDecollage(): void {}

/** Called at the start of each simulation step. Neutral: no dust. */
export function _neigeVolMaj(_dt: number): void {}
