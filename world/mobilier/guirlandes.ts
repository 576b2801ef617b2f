// Garlands between the lamps of the summit.

export function _batirGuirlandes(): void {}
