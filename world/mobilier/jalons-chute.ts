// Piste poles that fall when hit. None stands yet.

/** Stands every knocked pole up again at once; returns how many. Neutral: no pole stands. */
export function jalonsRedresse(): number {
  return 0;
}

/** Each image: knocked poles fly and come to rest. Neutral: no pole stands. */
export function majJalons(_dt: number): void {}
