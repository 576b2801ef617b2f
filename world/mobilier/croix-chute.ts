// No-entry crosses that fall when hit. None stands yet.

/** Stands every knocked cross up again at once; returns how many. */
export function croixRedresse(): number {
  return 0;
}

/** Each image: knocked crosses fly and come to rest. */
export function majCroix(_dt: number): void {}
