// Base relief: height offsets of the play square, added by the recipe.

/** Loads the image once; never rejects. */
export function reliefReady(): Promise<void> {
  return Promise.resolve();
}

export function reliefLoaded(): boolean {
  return false;
}

export function reliefAt(_u: number, _v: number): number {
  return 0;
}
