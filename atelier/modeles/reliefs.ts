// Rocks that belong to the mountain: the ground rises under them, and sleds ride over their tops.
import type { Modele } from './ecriture';
import { bloc, empile, pose } from './rochers';

/** Places of its blocks, their size, and how far each comes out of the ground. */
type Masse = readonly [x: number, z: number, long: number, large: number, sorti: number];

/**
 * Stone that stays in the ground, and the blocks. On a slope the rock is sunk by that much, so that
 * its lower side shows stone all the way down.
 */
export const RELIEFS: Readonly<Record<string, readonly [enterre: number, masses: Masse[]]>> = {
  'relief-01': [
    6,
    [
      [-1.8, -1, 14, 12, 5.6],
      [5.4, 2, 10, 9, 3.6],
      [-3, 5, 9, 7, 2],
    ],
  ],
  'relief-02': [
    2.8,
    [
      [-0.5, -0.3, 7, 6, 2.7],
      [2.2, 1.3, 3.8, 3.2, 1.4],
    ],
  ],
  'affleurement-01': [
    13.4,
    [
      [-20, 1, 22, 17, 2.6],
      [-8, -5, 25, 21, 5.2],
      [-6, 8, 20, 15, 2.4],
      [8, 1, 26, 21, 3.8],
      [19, -6, 22, 18, 6],
      [21, 7, 18, 15, 2],
    ],
  ],
  'eperon-01': [
    10.9,
    [
      [-13, 1, 18, 14, 3],
      [-5, -1, 18, 16, 5.6],
      [4, 1, 18, 16, 8.4],
      [12, -1, 18, 15, 11.5],
      [7, 8, 13, 10, 4],
    ],
  ],
  'massif-01': [
    4.5,
    [
      [-1.4, -0.8, 10.5, 9.5, 7],
      [3.9, 1, 7.5, 7, 4.6],
      [-2.6, 3.8, 7, 6, 2.6],
    ],
  ],
  'raccord-01': [
    8.8,
    [
      [-15, 1, 19, 14, 2.4],
      [-5, -2, 19, 15, 4],
      [5, 1, 20, 15, 2.8],
      [14, -1, 18, 14, 4.4],
    ],
  ],
  'dorsale-01': [
    11.4,
    [
      [-18, 1, 18, 13, 3.4],
      [-9, -1, 18, 15, 6],
      [2, 0, 20, 16, 8.6],
      [12, -1, 18, 15, 6.4],
      [19, 1, 16, 12, 3.6],
      [-3, 8, 15, 10, 3],
    ],
  ],
};

export function relief(nom: string, graine: number): Modele {
  const [enterre, masses] = RELIEFS[nom];
  const blocs = masses.map(([x, z, long, large, sorti], i) =>
    pose(bloc([long, enterre + sorti, large], 0.5, graine + i, 7), [x, 0, z]),
  );
  return empile(blocs, 'Pierre_relief');
}
