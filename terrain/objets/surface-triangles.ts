// Exact surface of a rock: its triangles by 8 m cells. Rocks have edges that a height grid would
// round off, and a ray cast against their mesh would cost too much in each step.
import type { Triangle, TriangleSurfaceIndex } from '../../etat/etat-objets';

const PAS = 8;
const VIDE: readonly Triangle[] = [];

export interface Point3 {
  x: number;
  y: number;
  z: number;
}

/** Slope of a face: rise per metre along +x and +z. */
export interface Face {
  y: number;
  gx: number;
  gz: number;
  steep: number;
}

/** Key of a grid cell; indices stay far below 2^15 on this mountain. */
export function cleGrille(i: number, j: number): number {
  return (i + 32768) * 65536 + (j + 32768);
}

export function creeSurfaceExacte(): TriangleSurfaceIndex {
  return { pas: PAS, grille: new Map(), haut: Number.NEGATIVE_INFINITY };
}

/** A triangle seen edge-on carries nothing and is left out. */
export function ajouteTriangleSurface(
  index: TriangleSurfaceIndex,
  a: Point3,
  b: Point3,
  c: Point3,
): void {
  const d = (b.z - c.z) * (a.x - c.x) + (c.x - b.x) * (a.z - c.z);
  if (!(Math.abs(d) >= 1e-12)) return;
  const t: Triangle = {
    ax: a.x,
    ay: a.y,
    az: a.z,
    bx: b.x,
    by: b.y,
    bz: b.z,
    cx: c.x,
    cy: c.y,
    cz: c.z,
    d,
  };
  index.haut = Math.max(index.haut, a.y, b.y, c.y);
  const i1 = Math.floor(Math.max(a.x, b.x, c.x) / PAS);
  const j1 = Math.floor(Math.max(a.z, b.z, c.z) / PAS);
  for (let i = Math.floor(Math.min(a.x, b.x, c.x) / PAS); i <= i1; i++) {
    for (let j = Math.floor(Math.min(a.z, b.z, c.z) / PAS); j <= j1; j++) {
      const cle = cleGrille(i, j);
      const cellule = index.grille.get(cle);
      if (cellule) cellule.push(t);
      else index.grille.set(cle, [t]);
    }
  }
}

const point = { y: 0 };

/** The highest triangle over the point; its height is left in `point`. */
function triangleSur(index: TriangleSurfaceIndex, x: number, z: number): Triangle | null {
  const cellule = index.grille.get(cleGrille(Math.floor(x / PAS), Math.floor(z / PAS))) ?? VIDE;
  let trouve: Triangle | null = null;
  for (const t of cellule) {
    const a = ((t.bz - t.cz) * (x - t.cx) + (t.cx - t.bx) * (z - t.cz)) / t.d;
    const b = ((t.cz - t.az) * (x - t.cx) + (t.ax - t.cx) * (z - t.cz)) / t.d;
    const c = 1 - a - b;
    if (a < -1e-8 || b < -1e-8 || c < -1e-8) continue;
    const y = a * t.ay + b * t.by + c * t.cy;
    if (trouve && y <= point.y) continue;
    trouve = t;
    point.y = y;
  }
  return trouve;
}

/** NaN where there is no triangle. */
export function hauteurSurfaceExacte(index: TriangleSurfaceIndex, x: number, z: number): number {
  return triangleSur(index, x, z) ? point.y : Number.NaN;
}

export function penteSurfaceExacte(index: TriangleSurfaceIndex, x: number, z: number): Face | null {
  const t = triangleSur(index, x, z);
  if (!t) return null;
  const gx = ((t.bz - t.cz) * (t.ay - t.cy) + (t.cz - t.az) * (t.by - t.cy)) / t.d;
  const gz = ((t.cx - t.bx) * (t.ay - t.cy) + (t.ax - t.cx) * (t.by - t.cy)) / t.d;
  return { y: point.y, gx, gz, steep: Math.hypot(gx, gz) };
}
