// Ice painted into the terrain.

/** Paints the ice plates into the terrain's colours; called after each change of the ground. */
export function applyIceTint(): void {}

export function updateIceReflection(): void {}
