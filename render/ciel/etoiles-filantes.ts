// Shooting stars.

export function updateShoots(_dt: number): void {}

export function updateFilantes(_dt: number): void {}
