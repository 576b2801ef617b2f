// How much the ground around a point shelters it: 0 on a ridge, 1 in a hollow closed on every
// side. It looks at the horizon: neither the slope nor the curvature under one's feet tells a
// steep face from a steep gully.

import { arrondi, clampv } from '../commun/calcul';
import { enCarte } from '../commun/coordonnees';

/** Height in metres at a map point. */
export type Hauteur = (u: number, v: number) => number;

/** Directions, one every 45° from +x toward +z, and distances in metres at which each is looked at. */
const AZIMUTS = 8;
const DISTANCES = [35, 90, 180];
const COS = Array.from({ length: AZIMUTS }, (_, a) => Math.cos((a * Math.PI) / 4));
const SIN = Array.from({ length: AZIMUTS }, (_, a) => Math.sin((a * Math.PI) / 4));

/** Rise per metre at which a side counts as closed. The mean slope of the mountain is 0.28. */
export const TANGENTE_PLEINE = 0.45;

/** Values that the mountain really has; measure them again when its relief changes. */
export const ABRI_PLAGE: [number, number] = [0.06, 0.42];

/** How closed each side of a map point is, 0 to 1: the steepest rise counts, even behind a dip. */
function masques(hFn: Hauteur, x: number, z: number, wm: number): number[] {
  const u = enCarte(x, wm);
  const v = enCarte(z, wm);
  const centre = hFn(u, v);
  return COS.map((cos, a) => {
    let montee = 0;
    for (const d of DISTANCES) {
      const h = hFn(u + (cos * d) / wm, v + (SIN[a] * d) / wm) - centre;
      if (Number.isFinite(h)) montee = Math.max(montee, h / d);
    }
    return Math.min(1, montee / TANGENTE_PLEINE);
  });
}

const moyenne = (valeurs: number[]): number => valeurs.reduce((a, b) => a + b, 0) / AZIMUTS;

/** `x`, `z` and the world's side `wm` are in metres, `hFn` takes map coordinates. */
export function abriEn(hFn: Hauteur, x: number, z: number, wm: number): number {
  return moyenne(masques(hFn, x, z, wm));
}

/** The same, spread over the values that this mountain has: what sound and camera follow. */
export function abriNorm(hFn: Hauteur, x: number, z: number, wm: number): number {
  const [bas, haut] = ABRI_PLAGE;
  return clampv((abriEn(hFn, x, z, wm) - bas) / Math.max(1e-6, haut - bas), 0, 1);
}

/** Side by side, for tools: a mean alone can't tell a slope from a hollow. */
export function abriDetail(hFn: Hauteur, x: number, z: number, wm: number) {
  const par_direction = masques(hFn, x, z, wm).map((m) => arrondi(m, 2));
  const abri = arrondi(moyenne(par_direction), 3);
  return {
    par_direction,
    abri,
    expo: arrondi(1 - abri, 3),
    cotes_masques: par_direction.filter((m) => m > 0.5).length,
  };
}
