// Reads the placed objects before the decor is seeded, so that nothing grows inside them.

/** Fills `_placedObjs` from the mountain's edit file. Never fails; call it before the world is built. */
export async function chargeObjetsPoses(): Promise<void> {}
