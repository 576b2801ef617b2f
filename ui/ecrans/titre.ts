// Title screen: continue, start anew, load a saved game.

/** Builds and shows the title behind the loading screen; settles once the mountain's objects are placed. */
export async function setupTitle(): Promise<void> {}

/** The title's gamepad, once an image while no game is on and the saves screen is closed. */
export function _pollTitlePad(): void {}

/** Back from a game: the most likely choice is selected, held buttons do nothing. */
export function _titleHome(): void {}

/** After any change of the saved games. */
export function _refreshTitleContinue(): void {}
