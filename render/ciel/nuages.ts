// Placed clouds and their shadows.

export function updateClouds(): void {}
