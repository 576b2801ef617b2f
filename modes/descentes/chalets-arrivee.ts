// The chalets that stand at the four arrivals.

/** Builds them once, after the decor; they appear when their model has loaded. */
export async function buildArrivalLandmarks(): Promise<void> {}
