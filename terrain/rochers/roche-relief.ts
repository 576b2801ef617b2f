// Faces of the relief rocks: gentle ones and snow carry the sled, steep stone stops it.

import type { Mesh, Object3D } from 'three';

/** Steepest stone that carries the sled: horizontal part of its normal over the vertical one. */
export const ROCHE_RELIEF_PENTE_MAX = 1.05;
export const ROCHE_RELIEF_RAYON = 0.33;

export interface FaceParoi {
  ax: number;
  ay: number;
  az: number;
  bx: number;
  by: number;
  bz: number;
  cx: number;
  cy: number;
  cz: number;
  nx: number;
  nz: number;
  minY: number;
  maxY: number;
}

/** Wall faces of a placed rock, by cells of `pas` metres. */
export interface IndexParois {
  triangles: FaceParoi[];
  grille: Map<number, number[]>;
  pas: number;
}

/** Where a wall puts the sled back, and the way the wall faces there. */
export interface ContactRoche {
  x: number;
  z: number;
  nx: number;
  nz: number;
}

export function estNeigeRelief(_mesh: Mesh, _noms = ''): boolean {
  return false;
}

/** Index of the walls of a rock as it stands, or none. */
export function collisionRocheRelief(_root: Object3D): IndexParois | null {
  return null;
}

/** First wall that a sled of this radius meets at height y on its way, or none. */
export function contactRocheRelief(
  _index: IndexParois | null | undefined,
  _x0: number,
  _z0: number,
  _x1: number,
  _z1: number,
  _y: number,
  _rayon: number,
): ContactRoche | null {
  return null;
}
