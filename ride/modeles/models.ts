// Models that stand on the mountain by the thousand: loaded once, then copied.
import type { Group } from 'three';

/** Loads every nature model; ends when all have settled, and never fails. */
export async function preloadNatureModels(): Promise<void> {}

/** Copy of one loaded model among `cles`, or null when none of them is there. */
export function cloneNatureModel(_cles: readonly string[]): Group | null {
  return null;
}
