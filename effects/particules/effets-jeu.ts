// Flames of the GO.

export function goFlameBurst(): void {}

export function updateGoFlames(_dt: number): void {}
