// Clears the tracks at a start.

export function resetTrace(): void {}
