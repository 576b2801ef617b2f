// How the ride feels, in numbers alone.

import { clampv, smooth } from '../../commun/calcul';

/** Share of a natural jump that is left to a rider who leans back over the crest, 0 to 1. */
export function avalageFacteur(appuiArriere: number): number {
  return 1 - 0.94 * smooth(0.12, 0.9, appuiArriere);
}

export interface Broutage {
  /** Place in the cycle of pulses, 0 to 1. */
  phase: number;
  intensite: number;
}

/**
 * Moves the chatter of an edge on by `dt` seconds; true when a pulse starts. `charge` is what the
 * turn asks of what the snow holds, `v` is in m/s. An edge that has let go doesn't chatter.
 */
export function broutageEtat(
  etat: Broutage,
  charge: number,
  bite: number,
  skid: number,
  v: number,
  dt: number,
): boolean {
  const limite = smooth(0.62, 0.86, charge) * (1 - smooth(1.02, 1.3, charge));
  const tient = smooth(0.28, 0.8, bite) * (1 - smooth(0.18, 0.66, skid));
  const vise = limite * tient * smooth(6, 21, v);
  etat.intensite += (vise - etat.intensite) * clampv(dt * (vise > etat.intensite ? 18 : 9), 0, 1);
  const avant = etat.phase;
  etat.phase = (avant + dt * (6.5 + 7.5 * etat.intensite)) % 1;
  return etat.intensite > 0.08 && etat.phase < avant;
}
