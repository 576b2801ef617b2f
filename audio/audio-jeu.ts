// Sounds of the game. It is silent yet.

/** Plays a file of `assets/audio/` once, as it is. */
export function playBrut(_url: string, _volume = 1): void {}
