// How the ride feels, in numbers alone.

import { smooth } from '../../commun/calcul';

/** Share of a natural jump that is left to a rider who leans back over the crest, 0 to 1. */
export function avalageFacteur(appuiArriere: number): number {
  return 1 - 0.94 * smooth(0.12, 0.9, appuiArriere);
}
