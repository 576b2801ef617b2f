// Mountains on the horizon, which only ever raise the ground beyond the play square.

/** Loads the image once; never rejects. */
export function montFondReady(): Promise<void> {
  return Promise.resolve();
}

export function montFondHas(): boolean {
  return false;
}

/** Height at x, z metres from the summit. */
export function montFondAt(_x: number, _z: number): number {
  return 0;
}
