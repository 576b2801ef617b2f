// No-entry crosses that fall when hit. None stands yet.

/** Stands every knocked cross up again at once; returns how many. Neutral: no cross stands. */
export function croixRedresse(): number {
  return 0;
}

/** Each image: knocked crosses fly and come to rest. Neutral: no cross stands. */
export function majCroix(_dt: number): void {}
