// Measures the flat pad under each placed building.

export function _computeHousePads(): void {}
