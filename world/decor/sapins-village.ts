// Pines around the villages.

/** Plants pines around the placed houses. */
export function _genVillagePines(): void {}
