// The rider's dog. It isn't there yet.

/** Sends the dog back to its place at the summit. Neutral: no dog. */
export function chienRentre(): void {}

/** Each image. Neutral: no dog. */
export function updateCompanionDog(_dt: number): void {}
