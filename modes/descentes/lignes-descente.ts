// Lines of the last descents, kept for tools. Nothing is recorded yet.

/**
 * Once per image of the ride, after the track; the sled is at u, v on the map.
 * Neutral: no line is kept.
 */
export function _descNote(_u: number, _v: number): void {}

/** Closes the line under way and opens the next. Neutral: no line is kept. */
export function _descRepart(): void {}
