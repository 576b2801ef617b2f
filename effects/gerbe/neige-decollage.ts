// Dust that trails after a take-off.

/** Called when the sled leaves the snow. */
export function _neigeDecollage(): void {}

/** Called at the start of each simulation step. */
export function _neigeVolMaj(_dt: number): void {}
