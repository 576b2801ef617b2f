// Seeded decor that needs the running game: its ground, its scene, its models.

/** Seeds the firs of the slopes. Call it once the nature models have settled. */
export function semeSapins(): void {}
