// Fireflies. There are none yet.

/** Moves the start fireflies to the axis of the current slope. */
export function _placeSpiritsOnAxis(): void {}

/** Adds a swarm at a map point to the placed objects. */
export function _spawnLuciolesRec(_u: number, _v: number, _echelle: number, _cap: number): void {}

/** Each image. */
export function updateSnowSpirits(_dt: number): void {}
