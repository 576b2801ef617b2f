// Smoke of chimneys and jets of cannons. Nothing smokes yet.

export const FAM_CHEMINEE = 1;

export interface SourcePanache {
  fam: number;
  /** Where puffs are born, in metres. */
  x: number;
  y: number;
  z: number;
  /** Ground on which they settle. */
  sol: number;
}

/** Adds a lasting plume that blows upwards. */
export function panacheSource(_source: SourcePanache): void {}

/** Each image: puffs rise and drift with the wind. */
export function panachesVivent(_dt: number): void {}
