// Tiles of baked shadows around the rider.

/** Each image: loads the tiles that the rider comes near to. Neutral: no baked shadow. */
export function _otMaj(): void {}
