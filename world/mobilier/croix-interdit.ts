// No-entry crosses above rocks.

export function _batirCroix(): void {}
