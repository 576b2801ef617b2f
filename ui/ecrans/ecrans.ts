// Connects every screen with keys, mouse and gamepad.

/** Once, before the loading starts: the page's elements must stand. */
export function ecransInstalle(): void {}
