// Flags at the finish of races. There are none yet.

/** Each image: they wave. Neutral: no flag. */
export function _crDrapeauxVent(_dt: number): void {}
