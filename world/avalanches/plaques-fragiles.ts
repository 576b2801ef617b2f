// Slabs of snow that break and let an avalanche go.

/**
 * Height of the snow at x, z in metres, slabs included, over the ground `sol`.
 * Neutral: no slab.
 */
export function hauteurPlaques(_x: number, _z: number, sol: number): number {
  return sol;
}
