// Soft discs on the ground where no live shadow reaches.

export function _blobMaj(): void {}
