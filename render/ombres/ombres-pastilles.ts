// Soft discs on the ground where no live shadow reaches.

/** Neutral: no disc. */
export function _blobMaj(): void {}
