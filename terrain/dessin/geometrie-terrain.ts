// Geometry of the one terrain mesh, and its vertices when the ground changes.

import { BufferGeometry } from 'three';

/** What the terrain asks of features that stand on it. */
export interface ContexteTerrain {
  /** Height above `minE` under which a point doesn't see the moon; -Infinity where it always does. */
  horizonLune(u: number, v: number): number;
  /** Paints the ice plates into fresh vertex colours. */
  applyIceTint(): void;
  /** Puts the summit's objects back on the ground. */
  reseatSummitDecor(): void;
}

/** Geometry for grid size g. The ground must be final and `minE` measured. */
export function _buildTerrainGeo(_g?: number): BufferGeometry {
  return new BufferGeometry();
}

export function terrainInstalle(_ctx: ContexteTerrain): void {}

/** Puts every vertex of the mesh back on the ground, after the relief has changed. */
export function rebuildTerrain(): void {}

export function buildTerrainIndex(): void {}

export function setTerrainDensity(_g: number): void {}

/** Puts the vertices around a sculpt back on the ground; metres from the summit. */
export function sculptApplyRegion(_wx: number, _wz: number, _r: number): void {}

export function resetSculpt(): void {}
