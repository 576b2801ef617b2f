// Colour, curvature and moonlight of the snow at a vertex of the terrain.

import { Color } from 'three';
import { clampv } from '../../commun/calcul';
import { POUDREUSE } from '../neige/neige';

const NEIGE = new Color(POUDREUSE);

/** Metres of height over which the edge of the relief's moon shadow fades. */
const OMBRE_SOL_DOUX = 14;

/** Writes the colour of the terrain's snow into `couleur`; the whole mountain has one. */
export function solCouleur(couleur: Color): Color {
  return couleur.copy(NEIGE);
}

const cNeigeIci = new Color();

/** Snow colour at a map point, in one shared record: copy it or read it at once. */
export function couleurNeigeIci(_u: number, _v: number): Color {
  return solCouleur(cNeigeIci);
}

/** Share of moonlight at height y, where what lies under `horizon` is hidden; both above `minE`. */
export function partLune(y: number, horizon: number): number {
  return clampv((y - horizon) / OMBRE_SOL_DOUX + 0.5, 0, 1);
}

/** How far a node of the grid stands above the mean of its four neighbours, in metres. */
export function solLap(pos: ArrayLike<number>, k: number, n: number): number {
  if (auBord(k, n)) return 0;
  const y = 3 * k + 1;
  return pos[y] - (pos[y - 3] + pos[y + 3] + pos[y - 3 * n] + pos[y + 3 * n]) / 4;
}

/** Curvature at a node in 1/m, positive on crests. */
export function solCassure(pos: ArrayLike<number>, k: number, n: number): number {
  if (auBord(k, n)) return 0;
  const x = 3 * k;
  const dx = Math.abs(pos[x + 3] - pos[x - 3]) / 2;
  const dz = Math.abs(pos[x + 2 + 3 * n] - pos[x + 2 - 3 * n]) / 2;
  if (dx <= 0.01 || dz <= 0.01) return 0;
  const y = pos[x + 1];
  const cx = (pos[x - 2] + pos[x + 4] - 2 * y) / (dx * dx);
  const cz = (pos[x + 1 - 3 * n] + pos[x + 1 + 3 * n] - 2 * y) / (dz * dz);
  return -(cx + cz);
}

function auBord(k: number, n: number): boolean {
  const i = k % n;
  return i === 0 || i === n - 1 || k < n || k >= n * (n - 1);
}
