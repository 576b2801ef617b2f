// Start gate: passing an arch times the descent, once the player has agreed.

/** Once per image, before its simulation steps. */
export function _chronoMaj(): void {}
