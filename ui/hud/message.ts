// Short messages over the game: the box at the top, and the toast of the saves.

/** Shows `txt` for `duree` ms (0: until the next message), behind the icon at `icone` if given. */
export function _crMsg(_txt: string, _duree = 5000, _icone?: string): void {}

/** Takes the message box away at once. */
export function _crMsgCache(): void {}

/** Tells how a save ended; `ok` false for a failure. */
export function _showSaveToast(_msg = 'Enregistré', _ok = true): void {}
