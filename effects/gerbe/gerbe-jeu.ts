// Snow thrown by the rider.

/**
 * Throws snow on one side (-1 or 1). `intensity` 0 to 1, `countScale` scales the number of
 * grains, `duree` is the time in seconds that they stand for. Neutral: no snow flies.
 */
export function emitSnowSpray(
  _side: number,
  _intensity: number,
  _countScale = 1,
  _duree = 1 / 60,
): void {}

/** Neutral: no snow flies. */
export function updateSnowSpray(_dt: number): void {}
