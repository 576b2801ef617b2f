// Colours and patterns of the garments that an author picks.

/** Colours the parts of the rider in `etatLugeur`. Neutral: the colours of the model. */
export function applyRiderPartColors(): void {}

/** After the colours: their patterns. Neutral: the pictures of the model. */
export function applyRiderPartTextures(): void {}
