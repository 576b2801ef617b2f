// How much of the sky a model hides from its own vertices. The workshop asks, and so do authors' pages.
import { Matrix3, type Mesh, type Object3D, Vector3 } from 'three';
import { ocCle } from '../render/ombres-cuites/ciel-objets';
import { pourChaqueMesh } from '../ride/modeles/models';
import { type Carte, dessine, regardsCiel } from './ombres-tuile';

/** What has more vertices is a landscape, not an object. */
const SOMMETS_MAX = 80_000;
/** Cells along the longer side of a model, seen from one direction. */
const CELLULES = 160;

/** Places of a model's vertices, and where each faces; three numbers a vertex. */
export interface Points {
  places: Float32Array;
  normales: Float32Array;
}

/** Share of the sky before each vertex that `triangles` (nine numbers each) hide, 0 to 1. */
export function occlusion(triangles: Float32Array, { places, normales }: Points): Float32Array {
  const n = places.length / 3;
  const vus = new Float32Array(n);
  const caches = new Float32Array(n);
  const plan = new Float32Array(triangles.length);
  for (const { x, y, z } of regardsCiel(4, 12)) {
    let [xa, xb, za, zb] = [Infinity, -Infinity, Infinity, -Infinity];
    for (let k = 0; k < triangles.length; k += 3) {
      const px = triangles[k] - (triangles[k + 1] * x) / y;
      const pz = triangles[k + 2] - (triangles[k + 1] * z) / y;
      plan[k] = px;
      plan[k + 1] = triangles[k + 1];
      plan[k + 2] = pz;
      if (px < xa) xa = px;
      if (px > xb) xb = px;
      if (pz < za) za = pz;
      if (pz > zb) zb = pz;
    }
    const cellule = Math.max(xb - xa, zb - za, 0.01) / CELLULES;
    const cote = CELLULES + 2;
    const carte: Carte = { large: cote, haut: cote, y: new Float32Array(cote * cote).fill(-1e9) };
    const a = (k: number): number => (plan[k] - xa) / cellule;
    const b = (k: number): number => (plan[k + 2] - za) / cellule;
    for (let t = 0; t < plan.length; t += 9) {
      const [u, v, w] = [t, t + 3, t + 6];
      dessine(carte, a(u), b(u), plan[u + 1], a(v), b(v), plan[v + 1], a(w), b(w), plan[w + 1]);
    }
    // Far enough from its own face that the face doesn't count.
    const ecart = 2 * cellule;
    for (let k = 0; k < n; k++) {
      const [nx, ny, nz] = normales.subarray(3 * k, 3 * k + 3);
      const poids = nx * x + ny * y + nz * z;
      // Sky behind a face is neither seen nor hidden.
      if (poids <= 0.02) continue;
      vus[k] += poids;
      const py = places[3 * k + 1] + ny * ecart;
      const i = Math.round((places[3 * k] + nx * ecart - (py * x) / y - xa) / cellule);
      const j = Math.round((places[3 * k + 2] + nz * ecart - (py * z) / y - za) / cellule);
      if (i < 0 || j < 0 || i >= cote || j >= cote) continue;
      if (carte.y[j * cote + i] > py + ecart) caches[k] += poids;
    }
  }
  return vus.map((vu, k) => (vu ? caches[k] / vu : 0));
}

const _v = new Vector3();

function pointsDe(mesh: Mesh): Points {
  const { position, normal } = mesh.geometry.attributes;
  const places = new Float32Array(3 * position.count);
  const normales = new Float32Array(3 * position.count);
  const tourne = new Matrix3().getNormalMatrix(mesh.matrixWorld);
  for (let k = 0; k < position.count; k++) {
    _v.fromBufferAttribute(position, k)
      .applyMatrix4(mesh.matrixWorld)
      .toArray(places, 3 * k);
    if (normal) _v.fromBufferAttribute(normal, k).applyMatrix3(tourne).normalize();
    else _v.set(0, 1, 0);
    _v.toArray(normales, 3 * k);
  }
  return { places, normales };
}

/** Adds to `cles` one byte a vertex for each shape of a model, which stands on 0. */
export function cuisOcclusion(modele: Object3D, cles: Record<string, string>): void {
  modele.updateMatrixWorld(true);
  const meshes: [Mesh, Points][] = [];
  pourChaqueMesh(modele, (mesh) => meshes.push([mesh, pointsDe(mesh)]));
  if (meshes.some(([, { places }]) => places.length > 3 * SOMMETS_MAX)) return;
  const triangles = Float32Array.from(
    meshes.flatMap(([{ geometry }, { places }]) => {
      const rangs = geometry.index?.array ?? places.subarray(0, places.length / 3).keys();
      return Array.from(rangs).flatMap((k) => [...places.subarray(3 * k, 3 * k + 3)]);
    }),
  );
  for (const [{ geometry }, points] of meshes) {
    const cle = ocCle(geometry);
    if (cle in cles) continue;
    const parts = Uint8Array.from(occlusion(triangles, points), (o) => Math.round(255 * o));
    cles[cle] = btoa(Array.from(parts, (o) => String.fromCharCode(o)).join(''));
  }
}
