// Grid of the terrain mesh: even cells over the play square, then a ring of mountains whose
// cells grow outward. Geometry and drawn ground both read it here, so that what one sees and
// what the sled stands on are one surface.

import { clampv, lerpv } from '../../commun/calcul';
import { worldMeters } from '../../commun/coordonnees';

/** Share of the parameter range that the play square fills. */
export const CORE_P = 0.72;
/** Half-width of the mesh, in sides of the play square. */
export const OUTER_FACT = 2.3;
export const OUTER_EXPO = 1.7;

/** Metres from the summit at which the drawn snow ends. */
export const BORD_M = 3150;

/** Beyond it the ranges around have a mesh of their own. */
export function auDelaDuBord(x: number, z: number): boolean {
  return Math.hypot(x, z) > BORD_M;
}

/** Whether a place from outside, in metres from the summit, lies on the drawn ground. */
export function surTerre(x: unknown, z: unknown): boolean {
  return [x, z].every((m) => typeof m === 'number' && Math.abs(m) <= OUTER_FACT * worldMeters);
}

/** One axis in two is kept outside the play square. */
export const LOD_OUTER_DEFAUT = 2;
export const TERRAIN_G_DEFAUT = 768;
/** Above it, two nodes could no longer be told apart by their number. */
export const TERRAIN_G_MAX = 4096;

/** Grid size in use; `setTerrainDensity` changes it. */
export let TERRAIN_G = TERRAIN_G_DEFAUT;

/** Keeps a usable grid size and returns it; anything but a finite number changes nothing. */
export function regleTerrainG(g: number): number {
  if (Number.isFinite(g)) TERRAIN_G = clampv(Math.round(g), 128, TERRAIN_G_MAX);
  return TERRAIN_G;
}

/** Metres from the summit along one axis, for p in [-1, 1]. */
export function expandTerrain(p: number, monde: number): number {
  const demi = monde / 2;
  const a = Math.abs(p);
  if (a <= CORE_P) return (p / CORE_P) * demi;
  const e = ((a - CORE_P) / (1 - CORE_P)) ** OUTER_EXPO;
  return Math.sign(p) * lerpv(demi, monde * OUTER_FACT, e);
}

/** Axis parameters of a grid of size g; `lod` thins the ring, 0 or 1 keeps every axis. */
export function axesTerrain(g: number, lod = 0): number[] {
  const axes: number[] = [];
  for (let k = 0; k <= g; k++) {
    const p = -1 + (k * 2) / g;
    if (lod <= 1 || Math.abs(p) <= CORE_P + 1e-9 || k % lod === 0 || k === g) axes.push(p);
  }
  return axes;
}

/** Side in metres of a cell inside the play square. */
export function carreauM(monde = worldMeters, g = TERRAIN_G_DEFAUT): number {
  return monde / (CORE_P * g);
}
