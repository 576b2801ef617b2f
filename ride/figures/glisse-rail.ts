// Rail step of a simulation step: it catches the sled on a rail, carries and releases it.

/** Runs after `vstep`, `dt` in seconds. Neutral: no rail catches the sled. */
export function _slideMaj(_dt: number): void {}
