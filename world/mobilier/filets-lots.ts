// Draws nets in lots.

export function _batchFilets(): void {}
