// Sparkle of the snow.

export function updateSnowSparkle(): void {}
