// The mountains on the horizon: horns with three sharp ridges, couloirs between their ribs, and
// valleys that open towards the summit. They stand on the smooth ranges of the recipe, which the
// baked ground holds: of those only the valley floors show. Five crests stand before a lower land,
// where far villages glow.

import { doux } from '../commun/calcul';
import { enCarte, worldMeters } from '../commun/coordonnees';
import {
  axesTerrain,
  expandTerrain,
  LOD_OUTER_DEFAUT,
  TERRAIN_G_DEFAUT,
} from '../terrain/dessin/maillage-terrain';
import { creeTirage, pnoise } from '../terrain/hauteurs/noise';
import { LOINTAIN, recetteSol } from '../terrain/hauteurs/recette';
import type { Ecris } from './atelier';
import { code16, DOSSIER, ecrisImage } from './produits';

export const entrees: string[] = [];
export const sorties = ['png', 'json'].map((type) => `${DOSSIER}/mont-fond.${type}`);

/** Side of the image, and half of the square that it covers. */
const N = 1280;
export const PORTEE = 17480;
const PIXEL = (2 * PORTEE) / (N - 1);

/** Rows of mesh points, in metres from the summit. Beyond the last nothing is drawn. */
const AXES = axesTerrain(TERRAIN_G_DEFAUT, LOD_OUTER_DEFAUT).map((p) =>
  expandTerrain(p, worldMeters),
);
const VU = AXES[AXES.length - 1] + 100;

/** Directions of the glowing villages, and the peaks of a crest: angle, distance, height. */
const CRETES = [0.7, 1.9, 3.1, 4.4, 5.6];
const CRETE = [
  [0, 4250, 640],
  [0.16, 4370, 480],
  [-0.17, 4310, 540],
];

interface Pic {
  x: number;
  z: number;
  /** Height over the ground that it stands on, and radius of its foot. */
  h: number;
  pied: number;
  /** Direction of one of its ridges. */
  cap: number;
}

/** Bends the ground, so that no ridge runs straight. */
function plie(x: number, z: number): [number, number] {
  return [x + 200 * pnoise(x / 900 + 5.5, z / 900), z + 200 * pnoise(x / 900, z / 900 - 8.2)];
}

/** Nearest row of mesh points: only there is a summit drawn sharp. */
function surMaille(m: number): number {
  return AXES.reduce((a, b) => (Math.abs(b - m) < Math.abs(a - m) ? b : a));
}

/** The peaks, each with room in proportion to its distance: the mesh draws far ones coarsely. */
function dressePics(): Pic[] {
  const tire = creeTirage(4);
  const pics: Pic[] = [];
  const pose = (a: number, R: number, h: number): void => {
    const [x, z] = plie(surMaille(Math.cos(a) * R), surMaille(Math.sin(a) * R));
    pics.push({ x, z, h, pied: h * (1.75 + 0.4 * tire()), cap: 2 * Math.PI * tire() });
  };
  for (const a of CRETES) for (const [ecart, R, h] of CRETE) pose(a + ecart, R, h);
  for (let essai = 0; essai < 3000; essai++) {
    const a = 2 * Math.PI * tire();
    const R = 4400 + 7000 * tire();
    const h = (410 + 0.06 * R) * (0.65 + 0.85 * tire() ** 2);
    const [x, z] = [Math.cos(a) * R, Math.sin(a) * R];
    const serre = pics.some((p) => Math.hypot(p.x - x, p.z - z) < 0.175 * R);
    const derriereCrete = R < 6400 && CRETES.some((c) => Math.cos(a - c) > Math.cos(0.24));
    if (!serre && !derriereCrete) pose(a, R, h);
  }
  return pics;
}

/** Height of the highest flank over a point. */
function flancs(pics: readonly Pic[], x: number, z: number): number {
  const [px, pz] = plie(x, z);
  const tord = 4 * pnoise(x / 800 - 2.4, z / 800 + 7.1);
  const nervure = 0.35 * Math.max(0, 0.6 + 1.6 * pnoise(x / 1100 + 8.8, z / 1100 + 0.3));
  let haut = 0;
  for (const p of pics) {
    const dx = px - p.x;
    const dz = pz - p.z;
    if (Math.abs(dx) > 1.3 * p.pied || Math.abs(dz) > 1.3 * p.pied) continue;
    const a = Math.atan2(dz, dx) - p.cap;
    // Between its ridges a mountain is hollowed out, and each face has ribs of its own.
    const creux = Math.abs(Math.sin(1.5 * a)) + nervure * Math.abs(Math.sin(7.5 * a + tord));
    const t = (Math.hypot(dx, dz) / p.pied) * (0.77 + creux);
    if (t < 1) haut = Math.max(haut, p.h * (1 - t) ** 1.1);
  }
  return haut;
}

/** A third of the mesh's cell at each pixel of a row, in pixels. */
const RAYONS = Float64Array.from({ length: N }, (_, i) => {
  const m = Math.min(AXES[AXES.length - 2], Math.abs(i * PIXEL - PORTEE));
  const k = AXES.findIndex((a) => a > m);
  return (0.3 * (AXES[k] - AXES[k - 1])) / PIXEL;
});

/**
 * Smooths along lines of pixels `pas` apart, as far as the mesh is coarse there: finer forms would
 * be drawn as teeth on the ridges and as curtains down the faces.
 */
function selonMaille(d: Float32Array, pas: number, ligne: number): void {
  const v = new Float64Array(N);
  for (let l = 0; l < N; l++) {
    for (let i = 0; i < N; i++) v[i] = d[l * ligne + i * pas];
    for (let i = 0; i < N; i++) {
      const r = RAYONS[i];
      let somme = v[i];
      for (let k = 1; k < r + 1; k++) {
        const part = Math.min(1, r + 1 - k);
        somme += part * (v[Math.max(0, i - k)] + v[Math.min(N - 1, i + k)]);
      }
      d[l * ligne + i * pas] = somme / (1 + 2 * r);
    }
  }
}

/** Heights of the horizon in metres, row by row from the smallest z. */
export function montFond(): Float32Array {
  const pics = dressePics();
  const d = new Float32Array(N * N);
  for (let j = 0; j < N; j++) {
    const z = j * PIXEL - PORTEE;
    for (let i = 0; i < N; i++) {
      const x = i * PIXEL - PORTEE;
      if (Math.max(Math.abs(x), Math.abs(z)) > VU) continue;
      // The valley is no circle.
      const bord = 3050 + 350 * pnoise(x / 1600 + 1.7, z / 1600 + 9.9);
      const part = doux((Math.hypot(x, z) - bord) / 1100);
      if (part <= 0) continue;
      const rond = recetteSol(enCarte(x), enCarte(z), LOINTAIN);
      d[j * N + i] = 1.03 * rond + part * flancs(pics, x, z);
    }
  }
  selonMaille(d, 1, N);
  selonMaille(d, N, 1);
  return d;
}

export function fabrique(ecris: Ecris): void {
  const fond = montFond();
  const haut = fond.reduce((a, h) => Math.max(a, h));
  const px = code16(fond.map((h) => h / haut));
  ecrisImage(ecris, 'mont-fond', px, { portee: PORTEE, lo: 0, hi: haut });
}
