// Wind and calls of the night. It is silent yet.

/** Starts the night's sounds, once per page. */
export function startAmbience(): void {}
