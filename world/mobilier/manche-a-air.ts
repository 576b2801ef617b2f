// Windsocks: they turn and droop with the wind.
import type { Object3D } from 'three';

/** Metres per second of a full gust. */
export const V_PLEIN = 12;

export interface MancheAir {
  racine: Object3D;
  /** The mast turns, the sock droops. */
  mat: Object3D;
  toile: Object3D;
  cap: number | null;
  pli: number | null;
}

/** Every placed windsock. */
export const MANCHES: MancheAir[] = [];

/**
 * Finds the parts that move in a placed windsock; null when they are missing.
 * Neutral: it hangs still.
 */
export function mancheAttache(_racine: Object3D): MancheAir | null {
  return null;
}

/**
 * Moves one windsock; the wind blows along `vent` with a strength of 0 to 1.
 * Neutral: it hangs still.
 */
export function mancheMaj(
  _manche: MancheAir,
  _vent: { x: number; z: number },
  _force: number,
  _dt: number,
): void {}
