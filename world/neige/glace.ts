// Where an ice plate may lie: on even snow, away from rock and ridges.
import { worldMeters } from '../../commun/coordonnees';
import { hU } from '../../terrain/hauteurs/elevation';
import { lapAt, pentePlateAt, rocheAt } from '../roche/roche';

/** The centre, then eight points around it, as shares of the radius. */
const POINTS = [
  [0, 0],
  [1, 0],
  [-1, 0],
  [0, 1],
  [0, -1],
  [0.7, 0.7],
  [0.7, -0.7],
  [-0.7, 0.7],
  [-0.7, -0.7],
];

/** Most rock (0 to 1) and highest ridge (metres) within `rad` metres of a map point. */
export function _iceMesure(u: number, v: number, rad: number): { roc: number; crete: number } {
  let roc = 0;
  let crete = -9;
  for (const [x, z] of POINTS) {
    const pu = u + (x * rad) / worldMeters;
    const pv = v + (z * rad) / worldMeters;
    const lap = lapAt(hU, pu, pv, worldMeters);
    const pente = pentePlateAt(hU, pu, pv, worldMeters);
    crete = Math.max(crete, lap);
    roc = Math.max(roc, rocheAt(2 * Math.hypot(pu - 0.5, pv - 0.5), pente, lap));
  }
  return { roc, crete };
}
