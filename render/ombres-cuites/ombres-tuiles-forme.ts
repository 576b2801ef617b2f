// Which tiles of baked shadows are drawn around the rider. Each shape says it twice, as a list for
// whoever loads tiles and as shader text for whoever reads them.

import { clampv } from '../../commun/calcul';

interface Forme {
  /** Tiles held at once. */
  n: number;
  /** The anchor is the first tile of a 2 × 2 block instead of the rider's own. */
  bloc: boolean;
  /** Offset from the anchor and layer of each tile, in loading order. */
  off: readonly (readonly [dx: number, dz: number, couche: number])[];
  /** GLSL over `_d`, a tile's offset from the anchor: is it held, and in which layer? */
  garde: string;
  couche: string;
  /** First and last edge of what is held, in tiles from the anchor, along both axes. */
  bords: readonly [de: number, a: number];
}

export const OT_FORMES: Readonly<Record<number, Forme>> = {
  9: {
    n: 9,
    bloc: false,
    off: [
      [0, 0, 4],
      [0, -1, 1],
      [-1, 0, 3],
      [1, 0, 5],
      [0, 1, 7],
      [-1, -1, 0],
      [1, -1, 2],
      [-1, 1, 6],
      [1, 1, 8],
    ],
    garde: 'abs(_d.x) <= 1.001 && abs(_d.y) <= 1.001',
    couche: '(_d.y + 1.0) * 3.0 + (_d.x + 1.0)',
    bords: [-1, 2],
  },
  5: {
    n: 5,
    bloc: false,
    off: [
      [0, 0, 2],
      [0, -1, 0],
      [-1, 0, 1],
      [1, 0, 3],
      [0, 1, 4],
    ],
    garde: 'abs(_d.x) + abs(_d.y) < 1.001',
    couche: '2.0 + _d.x + 2.0 * _d.y',
    bords: [-1, 2],
  },
  4: {
    n: 4,
    bloc: true,
    off: [
      [0, 0, 0],
      [1, 0, 1],
      [0, 1, 2],
      [1, 1, 3],
    ],
    garde: '_d.x >= -0.001 && _d.y >= -0.001 && _d.x <= 1.001 && _d.y <= 1.001',
    couche: '_d.y * 2.0 + _d.x',
    bords: [0, 2],
  },
};

/** The shape of 9, 5 or 4 tiles; any other number gives the one that never misses a tile. */
export function otForme(voisins: number): Forme {
  return OT_FORMES[voisins] ?? OT_FORMES[9];
}

/** Tile around which the others are held when the rider is at x, z metres from the summit. */
export function otAncre(
  voisins: number,
  x: number,
  z: number,
  tuileM: number,
  worldM: number,
  nbTuiles: number,
): [ax: number, az: number] {
  const { bloc } = otForme(voisins);
  const axe = (m: number): number => {
    const g = (m + worldM / 2) / tuileM;
    const a = Math.floor(g);
    if (!bloc) return a;
    // Towards the side where the rider is: he stays half a tile from the block's edges.
    return clampv(g - a < 0.5 ? a - 1 : a, 0, nbTuiles - 2);
  };
  return [axe(x), axe(z)];
}
