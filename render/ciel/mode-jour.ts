// Night or day. The mountain has no day yet: it is always night.

/** Switches the scene between night and day. */
export function appliqueModeJour(_on: boolean): void {}

/** Puts every lamp out by day, and back on at night. */
export function _jourLumieres(_jour: boolean): void {}
