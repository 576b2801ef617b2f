// Baked ground: the whole mountain as one height image, on the stretch of the terrain mesh.

/** Loads the baked ground once; never rejects. */
export function solReady(): Promise<void> {
  return Promise.resolve();
}

export function solHas(): boolean {
  return false;
}

export function solAt(_u: number, _v: number): number {
  return 0;
}
