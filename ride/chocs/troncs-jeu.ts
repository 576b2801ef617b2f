// Logs that slide and roll when the sled hits them. Nothing is hit yet.

/** Once an image, `dt` in seconds. */
export function majTroncs(_dt: number): void {}
