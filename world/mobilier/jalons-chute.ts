// Piste poles that fall when hit. None stands yet.

/** Stands every knocked pole up again at once; returns how many. */
export function jalonsRedresse(): number {
  return 0;
}

/** Each image: knocked poles fly and come to rest. */
export function majJalons(_dt: number): void {}
