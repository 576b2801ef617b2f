// Falling snow. The sky is clear.

export function majChuteNeige(_dt: number): void {}

export function updateWindStreaks(): void {}
