// The line that the rider leaves in the snow.

/** Each image: records the line. */
export function updateTrace(): void {}

/** Lays a short line behind a sled that has just been set down. Call it after the pose. */
export function _seedSpawnTrace(): void {}
