// The rider's dog. It isn't there yet.

/** Sends the dog back to its place at the summit. */
export function chienRentre(): void {}

/** Each image. */
export function updateCompanionDog(_dt: number): void {}
