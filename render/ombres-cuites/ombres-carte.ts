// The single picture of baked shadows.

/** Fits the picture to the player's shadow level. Neutral: no baked shadow. */
export function _ocuRelie(): void {}
