// Height of the snow as it is drawn. The mesh joins its nodes by flat triangles, which pass
// under the bumps of the height function and over its hollows: whatever stands on the visible
// snow must read it here, or it floats or sinks.

import { clampv } from '../../commun/calcul';
import { enCarte, worldMeters, wX, wZ } from '../../commun/coordonnees';
import { elevAt, minE } from '../hauteurs/elevation';
import { axesTerrain, expandTerrain, LOD_OUTER_DEFAUT, TERRAIN_G } from './maillage-terrain';
import { hNoeudSol } from './relief-prefiltre';
import { hauteurCase } from './triangle-sol';

/** Nodes of the terrain mesh. Rows run along x; node (i, j) is number j × n + i. */
export interface GrilleSol {
  n: number;
  /** Place of each axis in metres from the summit; the same along x and z. */
  x: Float64Array;
  /** Absolute heights, NaN until first asked. */
  h: Float64Array;
}

let grille: GrilleSol | null = null;
/** Mean width of the cells beside each axis, in map units. */
let largeurs = new Float64Array(0);

function creeGrille(): GrilleSol {
  const x = Float64Array.from(axesTerrain(TERRAIN_G, LOD_OUTER_DEFAUT), (p) =>
    expandTerrain(p, worldMeters),
  );
  const n = x.length;
  largeurs = x.map((_, k) => {
    const a = Math.max(0, k - 1);
    const b = Math.min(n - 1, k + 1);
    return (x[b] - x[a]) / (b - a) / worldMeters;
  });
  return { n, x, h: new Float64Array(n * n).fill(Number.NaN) };
}

function noeud(g: GrilleSol, i: number, j: number): number {
  const k = j * g.n + i;
  const connu = g.h[k];
  if (!Number.isNaN(connu)) return connu;
  const u = enCarte(g.x[i]);
  const v = enCarte(g.x[j]);
  return (g.h[k] = hNoeudSol(elevAt, u, v, largeurs[i], largeurs[j]));
}

/** Every node with its height, for whoever draws the mesh. */
export function grilleSol(): GrilleSol {
  const g = (grille ??= creeGrille());
  for (let j = 0; j < g.n; j++) for (let i = 0; i < g.n; i++) noeud(g, i, j);
  return g;
}

/** Number of the last axis at or before m metres, short of the last cell's end. */
export function axeAvant(x: Float64Array, m: number): number {
  let bas = 0;
  let haut = x.length - 1;
  while (haut - bas > 1) {
    const milieu = (bas + haut) >> 1;
    if (x[milieu] <= m) bas = milieu;
    else haut = milieu;
  }
  return bas;
}

/** Absolute height of the drawn snow, far mountains included. */
export function hSolDessine(u: number, v: number): number {
  const g = (grille ??= creeGrille());
  const mx = wX(u);
  const mz = wZ(v);
  const i = axeAvant(g.x, mx);
  const j = axeAvant(g.x, mz);
  const ti = clampv((mx - g.x[i]) / (g.x[i + 1] - g.x[i]), 0, 1);
  const tj = clampv((mz - g.x[j]) / (g.x[j + 1] - g.x[j]), 0, 1);
  return hauteurCase(
    noeud(g, i, j),
    noeud(g, i + 1, j),
    noeud(g, i, j + 1),
    noeud(g, i + 1, j + 1),
    ti,
    tj,
  );
}

/** Forgets the nodes. Call it after every change of the ground. */
export function solDessineReset(): void {
  grille = null;
}

/** Forgets the heights around a point, in metres from the summit, and returns the axes touched. */
export function solDessineOublie(
  wx: number,
  wz: number,
  r: number,
): { i0: number; i1: number; j0: number; j1: number } {
  const g = (grille ??= creeGrille());
  const i0 = axeAvant(g.x, wx - r);
  const i1 = axeAvant(g.x, wx + r) + 1;
  const j0 = axeAvant(g.x, wz - r);
  const j1 = axeAvant(g.x, wz + r) + 1;
  for (let j = j0; j <= j1; j++) g.h.fill(Number.NaN, j * g.n + i0, j * g.n + i1 + 1);
  return { i0, i1, j0, j1 };
}

/** World y of the drawn snow. */
export function hDessine(u: number, v: number): number {
  return hSolDessine(u, v) - minE;
}

/** The same at a place in metres from the summit. */
export function hDessineXZ(x: number, z: number): number {
  return hDessine(enCarte(x), enCarte(z));
}
