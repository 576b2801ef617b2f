// Gamepad in every screen but the title.

/** Once an image while a game is on, or while the saves screen is open. */
export function pollMenuPad(): void {}
