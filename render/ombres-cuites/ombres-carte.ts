// The single picture of baked shadows.

/** Fits the picture to the player's shadow level. */
export function _ocuRelie(): void {}
