// Round plan of the mountain that turns with the rider. It isn’t drawn yet.

/** Each image. Neutral: no radar. */
export function updateRadar(): void {}
