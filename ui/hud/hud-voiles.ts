// Veils over the picture: frost on ice, blur after a boost. It stays clear yet.

/** Each image. */
export function updateIceFrost(_dt: number): void {}
