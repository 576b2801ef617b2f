// Draws nets in lots.

/** Neutral: no net. */
export function _batchFilets(): void {}
