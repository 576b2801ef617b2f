// Logs that slide and roll when the sled hits them. Nothing is hit yet.

/** Once an image, `dt` in seconds. Neutral: no log rolls. */
export function majTroncs(_dt: number): void {}
