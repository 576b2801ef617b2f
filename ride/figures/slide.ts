// Rails to slide on: which placed models they are, and how far they show.

/** Depth in metres to which a rail is sunk, and what then stands out of the snow. */
export const RAIL_ENFONCE = 2;
export const RAIL_DESSUS_M = 0.8;

/** The name declares a rail: a word of the model's path that begins with rail, barre or slide. */
export function estRail(type: unknown): boolean {
  return typeof type === 'string' && /^glb:(.*[-_/ ])?(rail|barre|slide)/i.test(type);
}
