// Smoke of chimneys and jets of cannons. Nothing smokes yet.

export const FAM_CHEMINEE = 1;

export interface SourcePanache {
  fam: number;
  /** Where puffs are born, in metres. */
  x: number;
  y: number;
  z: number;
  /** Direction in which they are blown; upwards when none is given. */
  dx?: number;
  dy?: number;
  dz?: number;
  /** Ground on which they settle. */
  sol?: number;
}

/** Adds a lasting plume; answers how many there are. Neutral: no smoke. */
export function panacheSource(_source: SourcePanache): number {
  return 0;
}

/**
 * Each image: puffs near the rider rise and drift. `joueur` is in metres, `vent` the velocity of
 * the wind in m/s. Neutral: no smoke.
 */
export function panachesVivent(
  _dt: number,
  _joueur: { x: number; z: number },
  _vent: { x: number; z: number },
): void {}
