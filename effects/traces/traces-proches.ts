// Sharp tracks near the rider.

export function updateTraceV2(): void {}
