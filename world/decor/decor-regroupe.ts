// Draws placed decor in lots.

/** Gathers still decor into lots. Call it when every object stands in its last place. */
export function decorRegroupeBascule(): void {}
