// Faces of the relief rocks: snow and gentle stone carry the sled, steep stone stops it.

import { type Mesh, type Object3D, Vector3 } from 'three';
import { clampv, lerpv } from '../../commun/calcul';
import type { FaceParoi, IndexParois } from '../../etat/etat-objets';
import { nomsDe } from '../objets/tremplin';

/** Steepest stone that carries the sled: horizontal part of its normal over the vertical one. */
export const ROCHE_RELIEF_PENTE_MAX = 1.05;
/** Half-width of the sled's seat. */
export const ROCHE_RELIEF_RAYON = 0.33;

/** Where a wall puts the sled back, and the way the wall faces there. */
export interface ContactRoche {
  x: number;
  z: number;
  nx: number;
  nz: number;
}

const NEIGE = /neige|snow/i;

/** Whether a mesh is snow, by its materials or by `noms`. */
export function estNeigeRelief(mesh: Mesh, noms = ''): boolean {
  const matieres = Array.isArray(mesh.material) ? mesh.material : [mesh.material];
  return NEIGE.test(noms) || matieres.some((m) => NEIGE.test(m?.name ?? ''));
}

/** Whether a face of normal n carries the sled. */
export function faceReliefPortante(
  n: { x: number; y: number; z: number },
  neige: boolean,
  penteMax = ROCHE_RELIEF_PENTE_MAX,
): boolean {
  return n.y > 1e-9 && (neige || Math.hypot(n.x, n.z) <= n.y * penteMax);
}

function cle(i: number, k: number): number {
  return (i + 32768) * 65536 + k + 32768;
}

const cote1 = new Vector3();
const cote2 = new Vector3();

function paroi(coins: [Vector3, Vector3, Vector3], neige: boolean): FaceParoi | null {
  const [a, b, c] = coins;
  const n = cote1.subVectors(b, a).cross(cote2.subVectors(c, a));
  if (n.length() < 1e-6) return null;
  n.normalize();
  const plat = Math.hypot(n.x, n.z);
  if (plat < 1e-6 || faceReliefPortante(n, neige)) return null;
  const minY = Math.min(a.y, b.y, c.y);
  const maxY = Math.max(a.y, b.y, c.y);
  return { coins, nx: n.x / plat, nz: n.z / plat, minY, maxY };
}

/** Walls of a rock as it stands, or null when it has none. */
export function collisionRocheRelief(
  root: Object3D | null | undefined,
  pas = 3,
): IndexParois | null {
  const index: IndexParois = { triangles: [], grille: new Map(), pas };
  root?.updateMatrixWorld(true);
  root?.traverse((o) => {
    const mesh = o as Mesh;
    const position = mesh.geometry?.attributes?.position;
    if (!position) return;
    const sommets = mesh.geometry.index;
    const neige = estNeigeRelief(mesh, nomsDe(mesh));
    const coin = (k: number): Vector3 =>
      new Vector3()
        .fromBufferAttribute(position, sommets ? sommets.getX(k) : k)
        .applyMatrix4(mesh.matrixWorld);
    for (let k = 0; k + 2 < (sommets ?? position).count; k += 3) {
      const face = paroi([coin(k), coin(k + 1), coin(k + 2)], neige);
      if (face) ajoute(index, face);
    }
  });
  return index.triangles.length > 0 ? index : null;
}

function ajoute({ triangles, grille, pas }: IndexParois, face: FaceParoi): void {
  const xs = face.coins.map((p) => p.x);
  const zs = face.coins.map((p) => p.z);
  const n = triangles.push(face) - 1;
  for (let i = Math.floor(Math.min(...xs) / pas); i <= Math.floor(Math.max(...xs) / pas); i++) {
    for (let k = Math.floor(Math.min(...zs) / pas); k <= Math.floor(Math.max(...zs) / pas); k++) {
      const c = grille.get(cle(i, k));
      if (c) c.push(n);
      else grille.set(cle(i, k), [n]);
    }
  }
}

/** Segment in the horizontal plane. */
const corde = { ax: 0, az: 0, bx: 0, bz: 0 };

/** Cuts a wall at height y into `corde`; false when it isn't met there. */
function coupe({ coins, minY, maxY }: FaceParoi, y: number): boolean {
  if (y < minY || y > maxY) return false;
  let trouves = 0;
  for (let k = 0; k < 3; k++) {
    const p = coins[k];
    const q = coins[(k + 1) % 3];
    // Half-open: a corner at height y belongs to one of its two edges.
    if (p.y > y === q.y > y) continue;
    const t = (y - p.y) / (q.y - p.y);
    const x = lerpv(p.x, q.x, t);
    const z = lerpv(p.z, q.z, t);
    if (trouves++ === 0) {
      corde.ax = x;
      corde.az = z;
    } else {
      corde.bx = x;
      corde.bz = z;
    }
  }
  return trouves === 2;
}

/** Nearest places of the move (share s) and of the chord (point x, z), and their distance. */
const proche = { s: 0, x: 0, z: 0, d: 0 };

function rapproche(x0: number, z0: number, x1: number, z1: number): void {
  const ux = x1 - x0;
  const uz = z1 - z0;
  const vx = corde.bx - corde.ax;
  const vz = corde.bz - corde.az;
  const wx = x0 - corde.ax;
  const wz = z0 - corde.az;
  const a = ux * ux + uz * uz;
  const b = ux * vx + uz * vz;
  const c = vx * vx + vz * vz;
  const d = ux * wx + uz * wz;
  const e = vx * wx + vz * wz;
  const det = a * c - b * b;
  let s = det > 1e-9 ? clampv((b * e - c * d) / det, 0, 1) : 0;
  const t = c > 1e-12 ? clampv((b * s + e) / c, 0, 1) : 0;
  if (a > 1e-12) s = clampv((b * t - d) / a, 0, 1);
  proche.s = s;
  proche.x = corde.ax + vx * t;
  proche.z = corde.az + vz * t;
  proche.d = Math.hypot(x0 + ux * s - proche.x, z0 + uz * s - proche.z);
}

/** First wall that a sled of this radius meets at height y on its way, or null. */
export function contactRocheRelief(
  index: IndexParois | null | undefined,
  x0: number,
  z0: number,
  x1: number,
  z1: number,
  y: number,
  rayon: number,
): ContactRoche | null {
  if (!index) return null;
  const { triangles, grille, pas } = index;
  let contact: ContactRoche | null = null;
  let premier = Infinity;
  const iFin = Math.floor((Math.max(x0, x1) + rayon) / pas);
  const kFin = Math.floor((Math.max(z0, z1) + rayon) / pas);
  for (let i = Math.floor((Math.min(x0, x1) - rayon) / pas); i <= iFin; i++) {
    for (let k = Math.floor((Math.min(z0, z1) - rayon) / pas); k <= kFin; k++) {
      for (const n of grille.get(cle(i, k)) ?? []) {
        const face = triangles[n];
        if (!coupe(face, y)) continue;
        rapproche(x0, z0, x1, z1);
        if (proche.d >= rayon || proche.s >= premier) continue;
        const cote = (x0 - proche.x) * face.nx + (z0 - proche.z) * face.nz < 0 ? -1 : 1;
        const nx = face.nx * cote;
        const nz = face.nz * cote;
        // A sled on its way out is free to go.
        if ((x1 - x0) * nx + (z1 - z0) * nz > 1e-9) continue;
        premier = proche.s;
        contact = { x: proche.x + nx * rayon, z: proche.z + nz * rayon, nx, nz };
      }
    }
  }
  return contact;
}
