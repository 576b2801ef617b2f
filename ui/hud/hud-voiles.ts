// Veils over the picture: frost on ice, blur after a boost. It stays clear yet.

/** Each image. Neutral: a clear picture. */
export function updateIceFrost(): void {}
