// Sounds of the game. It is silent yet.

/** Plays a file of `assets/audio/` once, as it is. */
export function playBrut(_url: string, _volume = 1): void {}

/** Silence in menus and when muted; call it when either changes. */
export function _applyAudioGate(): void {}
