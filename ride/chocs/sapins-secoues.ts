// Trees that shake when the sled hits them. Nothing is hit yet.

/** Once an image, `dt` in seconds. Neutral: no tree shakes. */
export function majSapinsSecoues(_dt: number): void {}
