// Where the hidden stars stand and what their riddles say. None stands yet.

/** Place of each star on the map, by its number. Neutral: no star. */
export const CHASSE_POS: readonly ({ u: number; v: number } | undefined)[] = [];

/** Riddle of star `_i`. Neutral: no riddle, and the plan lists none. */
export function _chasseIndice(_i: number): string {
  return '';
}
