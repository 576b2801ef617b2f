// Garlands between the lamps of the summit.

/** Strings them once the lamps stand; `essais` counts the attempts so far. Neutral: no garland. */
export function _batirGuirlandes(_essais?: number): void {}
