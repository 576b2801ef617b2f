// The line that the rider leaves in the snow.

/** Each image: records the line. Neutral: no track. */
export function updateTrace(): void {}

/**
 * Lays a short line behind a sled that has just been set down. Call it after the pose.
 * Neutral: no track.
 */
export function _seedSpawnTrace(): void {}
