// Sounds of the sled on the snow. It is silent yet.

/** Puff of powder, `volume` 0 to 1. */
export function playPoof(_volume = 0.5): void {}

/** Low thud of a landing, by its impact, 0 to 1.6. */
export function playLandThud(_impact: number): void {}

/** Starts the sound of the edge, once per page. */
export function startCarveSound(): void {}

/** Each image: edge, glide and their echo. */
export function updateCarveSound(_dt: number): void {}

export function updateGlideSound(_dt: number): void {}

export function updateSledAcoustics(_dt: number): void {}
