// Where a line of sight meets the snow, for tools that aim: the drawn ground has millions of triangles,
// and they ask at every image.
import type { Ray, Vector3 } from 'three';

import { hDessineXZ } from '../../terrain/dessin/sol-dessine';

const LOIN_M = 9000;
/** Share of the height above the snow that is safe to go on: steeper than the mountain's walls. */
const PART = 0.35;

/** Writes the first point of the snow on `rayon` into `point`; false when it goes into the sky. */
export function viseSol(rayon: Ray, point: Vector3): boolean {
  for (let d = 0; d < LOIN_M; ) {
    const { x, y, z } = rayon.at(d, point);
    const haut = y - hDessineXZ(x, z);
    if (haut < 0.02) {
      point.y -= haut;
      return true;
    }
    d += Math.max(0.02 + d / 5000, PART * haut);
  }
  return false;
}
