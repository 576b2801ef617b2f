// Moon flare, glows behind ridges, heat over the fire.

export function buildMoonExtras(): void {}

export function updateExtras(_dt: number): void {}
