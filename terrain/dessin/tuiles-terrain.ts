// The terrain mesh has 650,000 triangles, of which a view shows a tenth. Its index is laid out
// in square tiles along a curve that keeps neighbours together, so that the tiles in view make
// a few long runs: one draw call each.

import {
  Box3,
  type BufferAttribute,
  type BufferGeometry,
  type Frustum,
  type FrustumArray,
  type Intersection,
  type Material,
  Mesh,
  type Raycaster,
} from 'three';
import { type SolPlat, solCacheBoite, solCachePose, solCacheVue } from './sol-cache';

/** Cells along one side of a tile. */
const COTE = 22;
/** Hidden tiles drawn to join two runs: a draw call costs more than their triangles. */
const TROU_MAX = 3;

interface Groupe {
  start: number;
  count: number;
  materialIndex: number;
}

/** Tiles in drawing order: first index and box of each. */
interface Tuiles {
  n: number;
  debuts: Uint32Array;
  /** Column and row of the first node of each tile. */
  coins: Uint16Array;
  /** Lowest and highest corner, six numbers a tile. */
  boites: Float32Array;
  /** Reused from image to image. */
  groupes: Groupe[];
}

/** Place of step d along the Hilbert curve that fills a square of `cote` (a power of 2). */
function hilbert(d: number, cote: number): [number, number] {
  let x = 0;
  let y = 0;
  let reste = d;
  for (let s = 1; s < cote; s *= 2) {
    const rx = 1 & (reste >> 1);
    const ry = 1 & (reste ^ rx);
    if (ry === 0) {
      if (rx === 1) {
        x = s - 1 - x;
        y = s - 1 - y;
      }
      [x, y] = [y, x];
    }
    x += s * rx;
    y += s * ry;
    reste >>= 2;
  }
  return [x, y];
}

/**
 * Index of an n × n grid of nodes, two triangles a cell, and its tiles. Cells between columns and rows
 * that `garde` refuses are left out.
 */
export function indexTerrain(
  n: number,
  garde: (i: number, j: number) => boolean,
): { index: Uint32Array; tuiles: Tuiles } {
  const cotes = Math.ceil((n - 1) / COTE);
  const index = new Uint32Array((n - 1) * (n - 1) * 6);
  const debuts = new Uint32Array(cotes * cotes + 1);
  const coins = new Uint16Array(cotes * cotes * 2);
  let t = 0;
  let k = 0;
  const carre = 2 ** Math.ceil(Math.log2(cotes));
  for (let d = 0; d < carre * carre; d++) {
    const [ti, tj] = hilbert(d, carre);
    if (ti >= cotes || tj >= cotes) continue;
    coins[2 * t] = ti * COTE;
    coins[2 * t + 1] = tj * COTE;
    const fin = Math.min(n - 1, (ti + 1) * COTE);
    for (let j = tj * COTE; j < Math.min(n - 1, (tj + 1) * COTE); j++) {
      for (let i = ti * COTE; i < fin; i++) {
        if (!garde(i, j)) continue;
        const a = j * n + i;
        const b = a + n;
        index[k++] = a;
        index[k++] = b;
        index[k++] = a + 1;
        index[k++] = b;
        index[k++] = b + 1;
        index[k++] = a + 1;
      }
    }
    debuts[++t] = k;
  }
  const boites = new Float32Array(t * 6);
  return { index: index.slice(0, k), tuiles: { n, debuts, coins, boites, groupes: [] } };
}

/** The part of the grid whose axes are as far apart as in its middle. */
function solPlat(pos: ArrayLike<number>, n: number): SolPlat {
  const x = (i: number): number => pos[3 * i];
  const milieu = n >> 1;
  const pas = x(milieu + 1) - x(milieu);
  let bord = 0;
  while (Math.abs(x(bord + 1) - x(bord) - pas) > 0.01) bord++;
  const m = n - 2 * bord;
  const hauteurs = new Float32Array(m * m);
  for (let j = 0; j < m; j++) {
    for (let i = 0; i < m; i++) hauteurs[j * m + i] = pos[3 * ((j + bord) * n + i + bord) + 1];
  }
  return { hauteurs, n: m, debut: x(bord), pas };
}

/** Measures the tiles' boxes. Call it after every change of the vertices. */
export function mesureTuiles(geo: BufferGeometry): void {
  const { n, coins, boites } = geo.userData.tuiles as Tuiles;
  const pos = (geo.attributes.position as BufferAttribute).array;
  solCachePose(solPlat(pos, n));
  for (let t = 0; t < coins.length / 2; t++) {
    const i0 = coins[2 * t];
    const j0 = coins[2 * t + 1];
    const i1 = Math.min(n - 1, i0 + COTE);
    const j1 = Math.min(n - 1, j0 + COTE);
    let bas = Infinity;
    let haut = -Infinity;
    for (let j = j0; j <= j1; j++) {
      for (let k = j * n + i0; k <= j * n + i1; k++) {
        const y = pos[3 * k + 1];
        if (y < bas) bas = y;
        if (y > haut) haut = y;
      }
    }
    const a = 3 * (j0 * n + i0);
    const b = 3 * (j1 * n + i1);
    boites.set([pos[a], bas, pos[a + 2], pos[b], haut, pos[b + 2]], 6 * t);
  }
}

const boite = new Box3();

/** Sets the geometry's groups to the tiles in view and returns how many triangles they hold. */
export function choisitTuiles(geo: BufferGeometry, vue: Frustum | FrustumArray): number {
  const { debuts, boites, groupes } = geo.userData.tuiles as Tuiles;
  const cache = 'planes' in vue && solCacheVue(vue);
  let g = 0;
  let triangles = 0;
  let derniere = -TROU_MAX - 2;
  for (let t = 0; t < debuts.length - 1; t++) {
    const k = 6 * t;
    boite.min.set(boites[k], boites[k + 1], boites[k + 2]);
    boite.max.set(boites[k + 3], boites[k + 4], boites[k + 5]);
    if (debuts[t] === debuts[t + 1] || !vue.intersectsBox(boite)) continue;
    const { min, max } = boite;
    if (cache && solCacheBoite(min.x, min.z, max.x, max.z, max.y)) continue;
    if (t - derniere > TROU_MAX + 1) {
      groupes[g] ??= { start: 0, count: 0, materialIndex: 0 };
      groupes[g++].start = debuts[t];
    }
    const groupe = groupes[g - 1];
    groupe.count = debuts[t + 1] - groupe.start;
    derniere = t;
  }
  geo.groups.length = g;
  for (let i = 0; i < g; i++) {
    geo.groups[i] = groupes[i];
    triangles += groupes[i].count / 3;
  }
  return triangles;
}

class MaillageTerrain extends Mesh<BufferGeometry, Material[]> {
  /** The renderer asks this before it draws, once for each camera. */
  override intersectsFrustum(vue: Frustum | FrustumArray): boolean {
    return choisitTuiles(this.geometry, vue) > 0;
  }

  override raycast(rayon: Raycaster, touches: Intersection[]): void {
    const { groups } = this.geometry;
    this.geometry.groups = [{ start: 0, count: Infinity, materialIndex: 0 }];
    super.raycast(rayon, touches);
    this.geometry.groups = groups;
  }
}

/** The terrain mesh. Its material stands in a list of one, because it is drawn by groups. */
export function creeMaillageTerrain(geo: BufferGeometry, mat: Material): Mesh {
  return new MaillageTerrain(geo, [mat]);
}
