// Characters who sit at the summit.

/** Seats a character at a map point and adds it to the placed objects. */
export function _spawnMavineRec(
  _type: 'mavine' | 'rudo',
  _u: number,
  _v: number,
  _echelle: number,
  _cap: number,
): void {}

/** Each image. */
export function personnagesMaj(_dt: number): void {}
