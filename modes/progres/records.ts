// Best times of the game in progress. The tables are changed in place, never replaced.
import { type TempsSlot, tempsVide } from './temps';

/** `d` and `dd` by slope index, `c` by race name, `f` by name of slope or race. */
export const records: TempsSlot = tempsVide();
