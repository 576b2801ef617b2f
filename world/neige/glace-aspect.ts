// Ice painted into the terrain.

/**
 * Paints the ice plates into the terrain's colours; called after each change of the ground.
 * Neutral: no ice.
 */
export function applyIceTint(): void {}

/** Neutral: no ice. */
export function updateIceReflection(): void {}
