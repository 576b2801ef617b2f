// Pools of lamp light on the snow.

/** Each image: pools far away are simplified. */
export function _flaquesLoinMaj(): void {}
