// How icy a place is: a plate is a cone, 1 on its middle and 0 on its rim.

export interface PlaqueGlace {
  u: number;
  v: number;
  /** Radius in metres. */
  rad: number;
}

const entre = (v: unknown, min: number, max: number): boolean =>
  typeof v === 'number' && v >= min && v <= max;

/** The plates that a file holds. What isn't one is left out: a wild radius would never be laid to its end. */
export function plaquesLues(lues: unknown): PlaqueGlace[] {
  if (!Array.isArray(lues)) return [];
  return lues.flatMap((lue) => {
    const { u, v, rad } = (lue ?? {}) as PlaqueGlace;
    return entre(u, 0, 1) && entre(v, 0, 1) && entre(rad, 1, 500) ? [{ u, v, rad }] : [];
  });
}

/** Ice at a map point, 0 to 1; where plates overlap the stronger counts. `W`: side of the map. */
export function facteurGlace(
  plaques: readonly PlaqueGlace[],
  u: number,
  v: number,
  W: number,
): number {
  let f = 0;
  for (const p of plaques) {
    const d = Math.hypot(u - p.u, v - p.v) * W;
    if (d < p.rad) f = Math.max(f, 1 - d / p.rad);
  }
  return f;
}
