// Sharp tracks near the rider.

/** Neutral: no track. */
export function updateTraceV2(): void {}
