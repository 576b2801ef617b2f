// How much of the night's light comes from the whole sky and how much from the moon. The sum is
// the same in every row: only the depth of the shadows differs.

export interface Dosage {
  readonly nom: string;
  /** Strength of the sky light before the night level. */
  readonly ciel: number;
  /** Strength of the moon before the night level. */
  readonly lune: number;
}

export const ECLAIRAGE_NUIT: Dosage = Object.freeze({ nom: 'actuel', ciel: 0.34, lune: 1.4 });

export const NUANCIER_OMBRES: readonly Dosage[] = Object.freeze([
  Object.freeze({ nom: 'a-avant', ciel: 0.5, lune: 1.24 }),
  ECLAIRAGE_NUIT,
  Object.freeze({ nom: 'c-marque', ciel: 0.22, lune: 1.52 }),
  Object.freeze({ nom: 'd-franc', ciel: 0.12, lune: 1.62 }),
]);
