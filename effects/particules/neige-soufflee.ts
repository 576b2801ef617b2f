// Puffs, powder rings and snow blown off crests.

export function updatePowder(_dt: number): void {}

export function spawnPowderRing(): void {}

export function updateCrestSpindrift(_dt: number): void {}
