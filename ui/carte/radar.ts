// Round plan of the mountain that turns with the rider. It isn’t drawn yet.

/** Each image. */
export function updateRadar(): void {}
