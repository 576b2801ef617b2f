// Bumps, hollows, ramps and flats placed on the mountain like objects.

/** Reads the placed shapes; a missing file means none. */
export function formesLoad(_url?: string): Promise<unknown[]> {
  return Promise.resolve([]);
}

export function formesSur(h: number, _u: number, _v: number, _metres?: number): number {
  return h;
}
