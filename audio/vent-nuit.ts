// Wind and calls of the night. It is silent yet.

/** Starts the night's sounds, once per page. */
export function startAmbience(): void {}

/** Each image: the wind, by the shelter of the place and the speed in m/s. */
export function _ventAbriApplique(_vitesse: number): void {}

/** Each image: the forest around. */
export function updateForestAmb(_dt: number): void {}
