// Obstacles cleared during a flight. None counts yet.
import type { RailRec } from './rails';

/** Keys of the obstacles that this flight has passed, or left, and that it can't clear any more. */
export const _gapVus = new Set<unknown>();

/** Forgets the obstacles of the flight under way. Neutral: nothing was cleared. */
export function _gapRaz(): void {
  _gapVus.clear();
}

/** Key of the chalet whose ridge is this rail, null for other rails. */
export function _gapCleChalet(_rail: RailRec): string | null {
  return null;
}
