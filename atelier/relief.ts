// Draws the base relief: what makes a mountain of the recipe's cone. The pistes run through
// combes, the ground between them rises into spurs, and above each avalanche corridor stands a
// face steep enough to break.
import { doux } from '../commun/calcul';
import { enCarte, worldMeters, wX, wZ } from '../commun/coordonnees';
import { fnBossesAt } from '../terrain/formes/relief-fin';
import {
  FEATURES,
  featuresField,
  genFeatures,
  PENTE_CONE,
  ROULEAU,
} from '../terrain/formes/terrain-features';
import { POST_AXES } from '../terrain/formes/versants';
import { bicubique } from '../terrain/hauteurs/echantillon';
import { pnoise, ssm } from '../terrain/hauteurs/noise';
import { LOINTAIN, recetteSol, rouleauxAt } from '../terrain/hauteurs/recette';
import { RELIEF_HI, RELIEF_LO, reliefInjecte } from '../terrain/hauteurs/relief';
import { distanceAuxTraces } from '../terrain/pistes/distance';
import type { PointPiste } from '../terrain/pistes/pistes';
import { COULOIRS } from '../world/avalanches/avalanche-couloirs';
import type { Ecris } from './atelier';
import { chaqueLigne, surTousLesCoeurs } from './coeurs';
import { batis, COURSES, LIAISON, PISTES, PUMPTRACK, trace } from './lieux';
import { creeLits } from './lits';
import { code16, DOSSIER, ecrisImage } from './produits';

export const entrees: string[] = [];
export const sorties = [`${DOSSIER}/relief.png`];

const N = 2048;

/** Height of the flat summit, and radius up to which it is flat. */
export const PLATEAU_H = 675.35;
export const PLATEAU_R = 75;

/** Metres by which the ground between the ways rises, and over how many beside them. */
const EPERON_M = 29;
const EPERON_LARG = 210;

/** Height of the cone R metres from the summit. */
function cone(R: number): number {
  return R <= 15 ? 700 : 700 - PENTE_CONE * (R - 15);
}

/** The cone's tip cut flat, with a soft shoulder. */
function plateau(R: number): number {
  if (R >= 130) return 0;
  const bord = Math.max(0, R - PLATEAU_R);
  return PLATEAU_H - (PENTE_CONE * bord * bord) / 110 - cone(R);
}

/** Depth and length of the step above a corridor; rows that the mountain crowds are shorter. */
const FACES: readonly number[] = [
  20, 24, 22, 20, 12, 12, 7, 24, 20, 21, 24, 10, 27, 24, 24, 23, 22, 24, 24, 20, 8, 27, 28, 21, 25,
  24,
];
const FACES_COURTES = [3, 8, 9, 10, 20];

interface Face {
  x: number;
  z: number;
  /** Unit vector away from the summit. */
  dx: number;
  dz: number;
  a: number;
  c: number;
  h: number;
  larg: number;
}

const faces: Face[] = COULOIRS.map(({ u, v, larg }, i) => {
  const x = wX(u);
  const z = wZ(v);
  const R = Math.hypot(x, z);
  const [c, h] = FACES_COURTES.includes(i) ? [18, 26] : [32, 44];
  return { x, z, dx: x / R, dz: z / R, a: FACES[i], c, h, larg };
});

/** Metres before and behind the edge of a step that round it: the mesh would saw a sharp one. */
const ARRONDI_M = 13;

/** From -1 to 1 along t, with corners rounded over `q` on both sides. */
function rampe(t: number, q: number): number {
  const a = Math.min(Math.abs(t), 1 + q);
  const coin = Math.max(0, a - 1 + q);
  return Math.sign(t) * (a - (coin * coin) / (4 * q));
}

/** Share of the steps that the starts leave: nobody may be pushed out of his arch. */
function horsDepart(x: number, z: number): number {
  const axe = Math.min(Math.abs(x), Math.abs(z));
  return 1 - (1 - doux((axe - 15) / 45)) * (1 - doux((Math.hypot(x, z) - 230) / 70));
}

/** Steps at the corridors: raised above the break, sunk below it. */
function marches(x: number, z: number): number {
  let sol = 0;
  for (const f of faces) {
    const ox = x - f.x;
    const oz = z - f.z;
    const s = ox * f.dx + oz * f.dz;
    if (Math.abs(s - f.c) >= 220) continue;
    const w = Math.abs(oz * f.dx - ox * f.dz);
    // The sides wander, short of the slab itself.
    const bord = f.larg / 2 + 12 + 15 * pnoise(x / 47, z / 47);
    const cote = 1 - doux((w - bord) / 65);
    const long = doux((220 - Math.abs(s - f.c)) / (220 - f.h));
    sol += f.a * cote * rampe((f.c - s) / f.h, ARRONDI_M / f.h) * long;
  }
  return sol && sol * horsDepart(x, z);
}

/** Strip that slab and flow of each corridor need as they are. */
export const bandesCouloirs: PointPiste[][] = faces.map((f) => [
  [f.x - 80 * f.dx, f.z - 80 * f.dz, 120],
  [f.x + 150 * f.dx, f.z + 150 * f.dz, 120],
]);

/** The jumps of an axis stand on the cone's own slope. */
const bandesAxes: PointPiste[][] = POST_AXES.map((a) => [
  [0, 0, 110],
  [Math.cos(a) * 2500, Math.sin(a) * 2500, 110],
]);

/** Crests around the mountain, height in metres, radius where they begin: they fork downhill. */
const ARETES: readonly [nombre: number, haut: number, r0: number][] = [
  [9, 30, 0.1],
  [18, 17, 0.3],
  [36, 9, 0.55],
];

/** Crests that run down from the summit and fork, with combes between them. */
function aretes(x: number, z: number): number {
  const R = Math.hypot(x, z);
  let sol = 0;
  for (const [nombre, haut, r0] of ARETES) {
    const ecart = (150 / nombre) * 9;
    const detour = ecart * pnoise(x / (ecart * 2.2) + nombre, z / (ecart * 2.2) - nombre);
    const t = (Math.atan2(z, x) + detour / R) * (nombre / 2);
    // Sharp above, round below; the small term keeps the crest from being an edge.
    const flanc = Math.sqrt(Math.sin(t) ** 2 + 0.004);
    sol += haut * doux((R / 2500 - r0) / 0.2) * (0.64 - flanc);
  }
  return sol;
}

/** Spurs between the ways, and broad benches that the ways cross too. */
function creeMassif(): (x: number, z: number) => number {
  const pistes = [...PISTES, LIAISON, ...COURSES].map((r) => trace(r));
  const run = trace({ ...PUMPTRACK, largeur: 70 });
  const maisons = batis().map(([x, z]): PointPiste[] => [
    [x, z, 60],
    [x, z, 60],
  ]);
  const bords = distanceAuxTraces(
    [...pistes, run, ...bandesAxes, ...bandesCouloirs, ...maisons],
    EPERON_LARG + 20,
  );
  return (x, z) => {
    const r = Math.hypot(x, z) / 2500;
    const large = doux((r - 0.08) / 0.14) * (1 - doux((r - 0.8) / 0.17));
    if (large <= 0) return 0;
    const replats = 9 * pnoise(x / 620 + 3.7, z / 620 + 8.1);
    const bord = bords(x, z);
    const houle = 3.2 * pnoise(x / 112 + 2.2, z / 112 - 5.9) * doux((bord - 5) / 45);
    const libre = doux((bord - 20) / EPERON_LARG);
    const ampleur = 0.8 + 0.7 * pnoise(x / 780 - 4.3, z / 780 + 1.9);
    return large * (replats + houle + libre * (EPERON_M * ampleur + aretes(x, z)));
  };
}

/** Points a side of the grid that holds the massif. */
const N_MASSIF = 512;

/** Share of the background rollers that is worn away `bord` metres outside the pistes. */
function usure(x: number, z: number, bord: number): number {
  const sommet = 1 - doux((Math.hypot(x, z) - PLATEAU_R) / 40);
  const piste = 0.8 * (1 - doux((bord - 10) / 30));
  // Elsewhere smooth fields of powder lie between rough ones.
  const champ = 0.75 * doux(0.5 + 2.2 * pnoise(x / 340 + 6.1, z / 340 + 2.7));
  return Math.max(sommet, piste, champ);
}

/** Metres by which a lip is raised, and length of the climb to it. */
const LEVRE_M = 2.2;
const LEVRE_LONG = 14;

/**
 * Steeper last metres on every ramp: the mesh joins points 9 m apart, which would cut the lips
 * below the climb that throws a sled.
 */
function levres(x: number, z: number): number {
  let sol = 0;
  for (const f of FEATURES) {
    const px = x - f.cx;
    const pz = z - f.cz;
    const a = px * f.dx + pz * f.dz;
    const fin = f.Ltab + f.Ldown;
    const t = px * f.lx + pz * f.lz;
    if (f.type === ROULEAU || a <= -LEVRE_LONG || a >= fin || Math.abs(t) > f.reachLat) continue;
    const montee = Math.min(1, (a + LEVRE_LONG) / LEVRE_LONG) ** 2;
    const descente = 1 - ssm((a - f.Ltab) / f.Ldown);
    sol += LEVRE_M * montee * descente * Math.exp(-(t * t) / (f.Lat * f.Lat));
  }
  return sol;
}

/** Grids that all cores fill: the massif, the relief, and the relief with the beds that ways need. */
export type TravailMontagne = Record<'massif' | 'relief' | 'avecLits', Float32Array>;

/** One core's share of the mountain: offsets in metres, row by row from the smallest z. */
export function dresseRelief({ massif, relief, avecLits }: TravailMontagne): void {
  genFeatures();
  const massifNu = creeMassif();
  chaqueLigne(N_MASSIF, (j) => {
    for (let i = 0; i < N_MASSIF; i++) {
      const [x, z] = [wX((i + 0.5) / N_MASSIF), wZ((j + 0.5) / N_MASSIF)];
      massif[j * N_MASSIF + i] = massifNu(x, z);
    }
  });

  // Reading the coarse grid back rounds the creases between neighbouring ways.
  const massifArrondi = (u: number, v: number): number =>
    bicubique(massif, N_MASSIF, u * N_MASSIF - 0.5, v * N_MASSIF - 0.5);
  const pistes = distanceAuxTraces(
    [...PISTES, LIAISON].map((r) => trace(r)),
    45,
  );
  chaqueLigne(N, (j) => {
    const v = (j + 0.5) / N;
    const z = wZ(v);
    for (let i = 0; i < N; i++) {
      const u = (i + 0.5) / N;
      const x = wX(u);
      const R = Math.hypot(x, z);
      if (R > 2500) continue;
      const rouleaux = rouleauxAt(u, v, featuresField(u, v).mask) * usure(x, z, pistes(x, z));
      relief[j * N + i] =
        plateau(R) + marches(x, z) + massifArrondi(u, v) + levres(x, z) - rouleaux;
    }
  });

  reliefInjecte(relief, N);
  const lits = creeLits((x, z) => {
    const u = enCarte(x);
    const v = enCarte(z);
    return recetteSol(u, v, LOINTAIN) + fnBossesAt(u, v, worldMeters);
  });
  chaqueLigne(N, (j) => {
    const z = wX((j + 0.5) / N);
    for (let i = 0; i < N; i++) {
      const k = j * N + i;
      avecLits[k] = relief[k] + lits(wX((i + 0.5) / N), z);
    }
  });
}

export async function fabrique(ecris: Ecris): Promise<void> {
  const grille = (n: number): Float32Array => new Float32Array(new SharedArrayBuffer(4 * n * n));
  const travail = { massif: grille(N_MASSIF), relief: grille(N), avecLits: grille(N) };
  await surTousLesCoeurs<TravailMontagne>('atelier/relief-travail.ts', travail);
  const parts = travail.avecLits.map((h) => (h - RELIEF_LO) / (RELIEF_HI - RELIEF_LO));
  ecrisImage(ecris, 'relief', code16(parts));
}
