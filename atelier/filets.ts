// Says where nets stand along the pistes: nowhere, but outside the sharp bends and before the
// avalanche slabs that easy pistes pass. Nets are solid and never break.
import { worldMeters } from '../commun/coordonnees';
import { elevAt } from '../terrain/hors-jeu/mountain';
import { distanceAuxTraces } from '../terrain/pistes/distance';
import { demiBande, largPt, type PointPiste, type TracePiste } from '../terrain/pistes/pistes';
import { COULOIRS } from '../world/avalanches/avalanche-couloirs';
import { formePlaque } from '../world/avalanches/plaque-forme';
import type { Course } from './courses';
import { lisPoints, PISTES, PUMPTRACK, trace } from './lieux';

/** A disc erases nets, or allows them again where its radius is negative; the last one counts. */
export type Disque = [x: number, z: number, rayon: number];

/** Sharpest bend without a net, in degrees; metres between a slab and the outer edge of a
 * piste within which one stands. */
const VIRAGE = 45;
const PLAQUE_M = 130;
/** Without nets: metres at the bottom of a piste, and beside the pumptrack. */
const BAS_M = 150;
const PUMPTRACK_M = 60;

function plusProche(piste: TracePiste, x: number, z: number): number {
  let k = 0;
  const d = (q: TracePiste[0]): number => Math.hypot(q[0] - x, q[1] - z);
  piste.forEach((q, i) => {
    if (d(q) < d(piste[k])) k = i;
  });
  return k;
}

/** Place on the outer edge of the band at point k, on the side of the direction dx, dz. */
function auBord(piste: TracePiste, k: number, dx: number, dz: number): [number, number] {
  const d = demiBande(largPt(piste[k])) / Math.hypot(dx, dz);
  return [piste[k][0] + dx * d, piste[k][1] + dz * d];
}

function virages(piste: TracePiste, points: [number, number][]): [number, number][] {
  const bords: [number, number][] = [];
  for (let k = 1; k < points.length - 1; k++) {
    const [x, z] = points[k];
    const [ax, az] = unitaire(x - points[k - 1][0], z - points[k - 1][1]);
    const [bx, bz] = unitaire(points[k + 1][0] - x, points[k + 1][1] - z);
    if (ax * bx + az * bz > Math.cos((VIRAGE * Math.PI) / 180)) continue;
    // Who misses the bend goes on straight: outward.
    bords.push(auBord(piste, plusProche(piste, x, z), ax - bx, az - bz));
  }
  return bords;
}

function unitaire(x: number, z: number): [number, number] {
  const l = Math.hypot(x, z);
  return [x / l, z / l];
}

/** The ground must be installed. */
export function dessineFilets(pistes: readonly TracePiste[], courses: readonly Course[]): Disque[] {
  const pumptrack = distanceAuxTraces([trace(PUMPTRACK)], PUMPTRACK_M);
  const lignes = distanceAuxTraces(
    courses.flatMap((c) => c.chemins.map((ch) => ch.map(([x, z]): PointPiste => [x, z, 0.001]))),
    20,
  );
  const plaques = COULOIRS.map((c) => formePlaque(c, elevAt, worldMeters));
  const permis = ([x, z]: [number, number]): boolean =>
    pumptrack(x, z) >= PUMPTRACK_M && lignes(x, z) > 16 && Math.hypot(x, z) < 2470 - BAS_M;
  const disques: Disque[] = [[0, 0, 3600]];
  const ajoute = (bords: [number, number][], rayon: number): void => {
    for (const [x, z] of bords.filter(permis)) disques.push([+x.toFixed(1), +z.toFixed(1), -rayon]);
  };
  for (const [i, route] of PISTES.entries())
    ajoute(virages(pistes[i], lisPoints(route.points)), 32);
  for (const [i, { couleur }] of PISTES.entries()) {
    if (couleur !== 'vert' && couleur !== 'bleu') continue;
    for (const p of plaques) {
      const k = plusProche(pistes[i], p.x, p.z);
      const [dx, dz] = [p.x - pistes[i][k][0], p.z - pistes[i][k][1]];
      const entre = Math.hypot(dx, dz) - p.a - demiBande(largPt(pistes[i][k]));
      if (entre < PLAQUE_M) ajoute([auBord(pistes[i], k, dx, dz)], 45);
    }
  }
  return disques;
}
