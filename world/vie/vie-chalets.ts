// Lit chalets, barking dogs, cracking wood.

/** Neutral: no smoke. */
export function _batirCheminees(): void {}

/** Neutral: no sound. */
export function _batirBois(): void {}

/** Neutral: no dog. */
export function _batirChiens(): void {}

/** Each image: barking dogs. Neutral: no dog. */
export function _chienMaj(_dt: number): void {}

/** Each image: cracking wood. Neutral: no sound. */
export function _boisCraqueMaj(_dt: number): void {}
