// Height of one node of the terrain grid. Mesh and drawn ground both ask here, so that they
// agree to the bit. Nodes can be averaged over their cell, which softens the relief between
// them; the mountain keeps its edges, so that is off.

import { worldMeters } from '../../commun/coordonnees';

export const prefiltre = {
  ACTIF: false,
  /** Samples per side, over a window of RAYON cells on each side of the node. */
  N: 9,
  RAYON: 1,
  /** Wider cells, those of the far mountains, are never averaged. */
  CELL_MAX_M: 12,
};

/** Absolute height of the node at u, v, whose cell is `cellU` by `cellV` wide in map units. */
export function hNoeudSol(
  elevAt: (u: number, v: number) => number,
  u: number,
  v: number,
  cellU: number,
  cellV: number,
): number {
  const { ACTIF, N, RAYON, CELL_MAX_M } = prefiltre;
  if (!ACTIF || Math.max(cellU, cellV) * worldMeters > CELL_MAX_M) return elevAt(u, v);
  let somme = 0;
  for (let j = 0; j < N; j++) {
    for (let i = 0; i < N; i++) {
      const a = ((i + 0.5) / N - 0.5) * 2 * RAYON;
      const b = ((j + 0.5) / N - 0.5) * 2 * RAYON;
      somme += elevAt(u + a * cellU, v + b * cellV);
    }
  }
  return somme / (N * N);
}
