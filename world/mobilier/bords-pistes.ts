// Nets along the edges of the pistes.

/** Neutral: no net. */
export async function buildPisteFilets(): Promise<void> {}
