// Circles that the sled can run into, filled by whoever plants something solid, and the grids that
// find them, and the placed objects, near a point.

import { Box3 } from 'three';
import { worldMeters } from '../../commun/coordonnees';
import { editObjects, type recObjet } from '../../etat/etat-objets';
import { genre } from '../../terrain/objets/genres';
import { estRocheRelief } from '../../terrain/rochers/relief-naturel';
import { rayonObstacleEditeur } from '../figures/gap-obstacle';
import type { ObstacleRecord } from './formes-chocs';

/** Side of a grid cell as a share of the map: 100 m. */
export const OB_CELL = 0.02;

export const OBSTACLES: ObstacleRecord[] = [];

/** Indices into `OBSTACLES` by the cell of their centre; null before the first build. */
export let obGrid: Map<number, number[]> | null = null;
/** The same for `editObjects`: only what can be hit. */
export let edGrid: Map<number, number[]> | null = null;
/**
 * Farthest from its middle that anything in each grid can be hit, as a share of the map. Whoever
 * looks no farther reads one cell or two, not nine: woods hold a hundred trees in each.
 */
export let obPortee = 0;
export let edPortee = 0;

/** Key of the cell in column `i` and row `j`, for one that is looked up in every step. */
export function cleRang(i: number, j: number): number {
  return (i + 500) * 1000 + j + 500;
}

export function cleCellule(u: number, v: number): number {
  return cleRang(Math.floor(u / OB_CELL), Math.floor(v / OB_CELL));
}

function range(grille: Map<number, number[]>, cle: number, i: number): void {
  const cellule = grille.get(cle);
  if (cellule) cellule.push(i);
  else grille.set(cle, [i]);
}

/** To be called after each change of `OBSTACLES` or of the placed objects. */
export function buildObstacleGrid(): void {
  const grille = new Map<number, number[]>();
  let portee = 0;
  OBSTACLES.forEach((o, i) => {
    range(grille, cleCellule(o.u, o.v), i);
    portee = Math.max(portee, o.rad);
  });
  obGrid = grille;
  obPortee = (portee + 1) / worldMeters;
  buildEditorObstacleGrid();
}

/** Moves one circle, also in the grid. */
export function deplaceObstacle(o: ObstacleRecord, u: number, v: number): void {
  const avant = cleCellule(o.u, o.v);
  o.u = u;
  o.v = v;
  if (!obGrid || cleCellule(u, v) === avant) return;
  const i = OBSTACLES.indexOf(o);
  const cellule = obGrid.get(avant);
  const k = cellule?.indexOf(i) ?? -1;
  if (k < 0) return;
  cellule?.splice(k, 1);
  range(obGrid, cleCellule(u, v), i);
}

/** What one rides through or over, and what is hit through its circles in `OBSTACLES` alone. */
function sansContact({ type }: recObjet): boolean {
  const { libre, falaise, tremplin, tronc } = genre(type);
  return !!(libre || falaise || tremplin || tronc) || type === 'lamp' || type === 'streetlamp';
}

const _boite = new Box3();

/** Metres around its origin in which an object can be met. */
const portees: number[] = [];

/** May the sled, `du` and `dv` metres from the origin of this object, touch it? */
export function aPortee(i: number, du: number, dv: number): boolean {
  return du * du + dv * dv < portees[i] ** 2;
}

function portee(rec: recObjet): number {
  const { box, root } = rec;
  if (box) {
    return Math.hypot(box.hx + Math.abs(box.cx ?? 0), box.hz + Math.abs(box.cz ?? 0)) + 1;
  }
  const entier = estRocheRelief(rec.type) || genre(rec.type).rail;
  if (!entier || _boite.setFromObject(root).isEmpty()) return rayonObstacleEditeur(rec) + 1;
  const { min, max } = _boite;
  const { x, z } = root.position;
  return Math.hypot(Math.max(max.x - x, x - min.x), Math.max(max.z - z, z - min.z)) + 1;
}

function buildEditorObstacleGrid(): void {
  const grille = new Map<number, number[]>();
  let loin = 0;
  editObjects.forEach((rec, i) => {
    if (sansContact(rec)) return;
    portees[i] = portee(rec);
    range(grille, cleCellule(rec.u, rec.v), i);
    loin = Math.max(loin, portees[i]);
  });
  edGrid = grille;
  edPortee = loin / worldMeters;
}
