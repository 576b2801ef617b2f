// Lit chalets, barking dogs, cracking wood.

export function _batirCheminees(): void {}

export function _batirBois(): void {}

export function _batirChiens(): void {}

/** Each image: barking dogs. */
export function _chienMaj(_dt: number): void {}

/** Each image: cracking wood. */
export function _boisCraqueMaj(_dt: number): void {}
