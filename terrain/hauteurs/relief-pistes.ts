// Flattens the pistes across their width, computed from their traces.

/** Loads the piste traces once. */
export function reliefPistesCharge(): Promise<void> {
  return Promise.resolve();
}
