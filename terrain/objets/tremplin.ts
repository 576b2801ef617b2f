// Height map of a kicker's deck or a rock's top, in world metres, and which placed models are
// kickers.

import { Box3, type Mesh, type Object3D, Vector3 } from 'three';
import { clampv } from '../../commun/calcul';
import type { CarteHauteurs } from '../../etat/etat-objets';
import { genre } from './genres';
import {
  ajouteTriangleSurface,
  creeSurfaceExacte,
  hauteurSurfaceExacte,
} from './surface-triangles';

/** Metres between nodes: finer than a sled feels, fine enough for a clean lip. */
const CASE_M = 0.35;
const N_MIN = 24;
const N_MAX = 1024;

/** A node that the surface doesn't reach. */
export const VIDE = Number.NEGATIVE_INFINITY;

/** Which faces of an object carry the sled. */
export interface FacesPortantes {
  /** Snow that lies on an object is no floor, unless this is set. */
  neigePortante?: boolean;
  /** Refuses whole meshes, by their own names and those of all that they stand in. */
  maillage?(mesh: Mesh, noms: string): boolean;
  /** Refuses faces, by their normal. */
  face?(mesh: Mesh, noms: string, n: Vector3): boolean;
  /** Steepest face, rise per metre. */
  penteMax?: number;
  /** Keep the triangles themselves, for surfaces with sharp edges. */
  exacte?: boolean;
}

/** Name of a mesh and of all that it stands in. */
export function nomsDe(o: Object3D | null): string {
  return o ? `${o.name} ${nomsDe(o.parent)}` : '';
}

/** Raises the nodes under a face to its height. */
function peint(K: CarteHauteurs, a: Vector3, b: Vector3, c: Vector3): void {
  const d = (b.z - c.z) * (a.x - c.x) + (c.x - b.x) * (a.z - c.z);
  if (Math.abs(d) < 1e-12) return;
  const avant = (m: number, m0: number, pas: number): number =>
    Math.max(0, Math.floor((m - m0) / pas));
  const apres = (m: number, m0: number, pas: number, n: number): number =>
    Math.min(n - 1, Math.ceil((m - m0) / pas));
  const i0 = avant(Math.min(a.x, b.x, c.x), K.x0, K.pas);
  const i1 = apres(Math.max(a.x, b.x, c.x), K.x0, K.pas, K.nx);
  const j1 = apres(Math.max(a.z, b.z, c.z), K.z0, K.pasZ, K.nz);
  for (let j = avant(Math.min(a.z, b.z, c.z), K.z0, K.pasZ); j <= j1; j++) {
    const z = K.z0 + j * K.pasZ;
    for (let i = i0; i <= i1; i++) {
      const x = K.x0 + i * K.pas;
      const p = ((b.z - c.z) * (x - c.x) + (c.x - b.x) * (z - c.z)) / d;
      const q = ((c.z - a.z) * (x - c.x) + (a.x - c.x) * (z - c.z)) / d;
      if (p < -1e-6 || q < -1e-6 || p + q > 1 + 1e-6) continue;
      const k = j * K.nx + i;
      K.h[k] = Math.max(K.h[k], p * a.y + q * b.y + (1 - p - q) * c.y);
    }
  }
}

function carteVide({ min, max }: Box3, exacte: boolean): CarteHauteurs | null {
  const long = max.x - min.x;
  const large = max.z - min.z;
  if (!(long > 0 && large > 0)) return null;
  const noeuds = (m: number): number => clampv(Math.ceil(m / CASE_M), N_MIN, N_MAX);
  const nx = noeuds(long);
  const nz = noeuds(large);
  const pas = long / (nx - 1);
  const pasZ = large / (nz - 1);
  return {
    x0: min.x,
    z0: min.z,
    pas,
    pasZ,
    nx,
    nz,
    h: new Float32Array(nx * nz).fill(VIDE),
    hMax: VIDE,
    plein: 0,
    exact: exacte ? creeSurfaceExacte() : null,
    cx: (min.x + max.x) / 2,
    cz: (min.z + max.z) / 2,
    r2: (Math.hypot(long, large) / 2 + Math.max(pas, pasZ)) ** 2,
  };
}

/** Snow by name, but not the snow of which a kicker is made. */
function neigePosee(noms: string): boolean {
  return /neige|snow/i.test(noms) && !/kicker|pumptrack/i.test(noms);
}

/**
 * Height map of a placed object, displayed or not; null when it carries nothing. Make it anew when
 * the object moves.
 */
export function carteSurface(
  root: Object3D | null | undefined,
  { neigePortante, maillage, face, penteMax = Infinity, exacte = false }: FacesPortantes = {},
): CarteHauteurs | null {
  if (!root) return null;
  root.updateWorldMatrix(true, true);
  const K = carteVide(new Box3().setFromObject(root, true), exacte);
  if (!K) return null;
  const [a, b, c, ab, n] = Array.from({ length: 5 }, () => new Vector3());
  root.traverse((o) => {
    const mesh = o as Mesh;
    const position = mesh.geometry?.attributes?.position;
    const noms = position ? nomsDe(mesh) : '';
    if (!position || (maillage && !maillage(mesh, noms))) return;
    if (!neigePortante && neigePosee(noms)) return;
    const { index } = mesh.geometry;
    const coin = (v: Vector3, k: number): Vector3 =>
      v.fromBufferAttribute(position, index ? index.getX(k) : k).applyMatrix4(mesh.matrixWorld);
    for (let k = 0; k + 2 < (index ?? position).count; k += 3) {
      coin(a, k);
      coin(b, k + 1);
      coin(c, k + 2);
      n.subVectors(c, a).crossVectors(ab.subVectors(b, a), n);
      if (penteMax < Infinity && (n.y <= 1e-9 || Math.hypot(n.x, n.z) > n.y * penteMax)) continue;
      if (face && !face(mesh, noms, n)) continue;
      if (K.exact) ajouteTriangleSurface(K.exact, a, b, c);
      peint(K, a, b, c);
    }
  });
  for (const h of K.h) {
    if (h === VIDE) continue;
    K.plein++;
    K.hMax = Math.max(K.hMax, h);
  }
  if (K.exact) K.hMax = Math.max(K.hMax, K.exact.haut);
  return K.plein > 0 ? K : null;
}

/** Steepest face of a deck, rise per metre: its flanks are no slope to fly off. */
export const PONT_PENTE_MAX = 1;
/** Highest flight that leaving a deck may give, whatever edge one comes over. */
const PONT_SORTIE_MAX_M = 5;

/** What carries the sled on a kicker, a ramp or a bump. */
export function carteTremplin(root: Object3D): CarteHauteurs | null {
  const carte = carteSurface(root, { penteMax: PONT_PENTE_MAX });
  if (carte) carte.hauteurSortieMax = PONT_SORTIE_MAX_M;
  return carte;
}

const VOISINS = [1, 0, -1, 0, 1];

/**
 * Height at a node; beyond the rim the surface goes on at its slope, or the ends of a ramp that lies
 * along a hill would stand out of the snow as a sill.
 */
function noeud(K: CarteHauteurs, i: number, j: number): number {
  const h = K.h[j * K.nx + i];
  if (h !== VIDE) return h;
  let somme = 0;
  let n = 0;
  for (let d = 0; d < 4; d++) {
    const di = VOISINS[d];
    const dj = VOISINS[d + 1];
    const i2 = i + 2 * di;
    const j2 = j + 2 * dj;
    if (i2 < 0 || j2 < 0 || i2 >= K.nx || j2 >= K.nz) continue;
    const pres = K.h[(j + dj) * K.nx + i + di];
    const loin = K.h[j2 * K.nx + i2];
    if (pres === VIDE || loin === VIDE) continue;
    somme += 2 * pres - loin;
    n++;
  }
  return n > 0 ? somme / n : VIDE;
}

/** Mean of the nodes that have a height. */
function moyenne(a: number, b: number, c: number, d: number): number {
  const n = +(a !== VIDE) + +(b !== VIDE) + +(c !== VIDE) + +(d !== VIDE);
  const s =
    (a === VIDE ? 0 : a) + (b === VIDE ? 0 : b) + (c === VIDE ? 0 : c) + (d === VIDE ? 0 : d);
  return s / n;
}

/**
 * Height of the surface at a point, NaN where it carries nothing. 0 would be a height like any
 * other: an invisible floor as large as the model.
 */
export function hauteurSurCarte(K: CarteHauteurs, x: number, z: number): number {
  if (K.exact) return hauteurSurfaceExacte(K.exact, x, z);
  const fi = (x - K.x0) / K.pas;
  const fj = (z - K.z0) / K.pasZ;
  if (!(fi >= 0 && fj >= 0 && fi <= K.nx - 1 && fj <= K.nz - 1)) return Number.NaN;
  const i = Math.min(K.nx - 2, Math.floor(fi));
  const j = Math.min(K.nz - 2, Math.floor(fj));
  const k = j * K.nx + i;
  const { h, nx } = K;
  if (h[k] === VIDE && h[k + 1] === VIDE && h[k + nx] === VIDE && h[k + nx + 1] === VIDE) {
    return Number.NaN;
  }
  const a = noeud(K, i, j);
  const b = noeud(K, i + 1, j);
  const c = noeud(K, i, j + 1);
  const d = noeud(K, i + 1, j + 1);
  const m = moyenne(a, b, c, d);
  const tx = fi - i;
  const tz = fj - j;
  const bas = (a === VIDE ? m : a) * (1 - tx) + (b === VIDE ? m : b) * tx;
  const haut = (c === VIDE ? m : c) * (1 - tx) + (d === VIDE ? m : d) * tx;
  return bas * (1 - tz) + haut * tz;
}

/** A placed model that is made to be ridden over. */
export function estTremplin(type: unknown): boolean {
  return genre(type).tremplin === true;
}
