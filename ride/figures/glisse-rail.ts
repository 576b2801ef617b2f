// Rail step of a simulation step: it catches the sled on a rail, carries and releases it.

/** Runs after `vstep`, `dt` in seconds. */
export function _slideMaj(_dt: number): void {}
