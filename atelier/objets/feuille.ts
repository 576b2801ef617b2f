// The sheet on which placed objects are drawn: metres from the summit, what is free, what faces what.
import { enCarte, worldMeters, wX, wZ } from '../../commun/coordonnees';
import { enChemin, longueurDe } from '../../modes/courses/course';
import { hSolDessine } from '../../terrain/dessin/sol-dessine';
import { ARRIVEES } from '../../terrain/formes/versants';
import { creeTirage } from '../../terrain/hauteurs/noise';
import { distanceAuxTraces } from '../../terrain/pistes/distance';
import type { PointPiste, TracePiste } from '../../terrain/pistes/pistes';
import { COULOIRS } from '../../world/avalanches/avalanche-couloirs';
import { formePlaque } from '../../world/avalanches/plaque-forme';
import type { Course } from '../courses';
import { ETOILE_M, lisEtoiles } from '../foret';
import { genentSauts } from '../sauts';
import { pisteNommee } from '../visages';

/** Placed in metres from the summit. */
export interface Objet {
  t: string;
  x: number;
  z: number;
  s?: number;
  r?: number;
  k?: number;
}

/** A place and the unit direction that matters there. */
export interface Repere {
  x: number;
  z: number;
  dx: number;
  dz: number;
}

/** Metres that a new object keeps from groomed edges and from the lines of races. */
interface Ecarts {
  piste?: number;
  course?: number;
  part?: number;
}

/** Radius in metres that an object takes for itself; the first match counts. */
const ENCOMBREMENT: readonly [quoi: RegExp, rayon: number][] = [
  [/Chalets/, 8],
  [/building/, 6],
  [/tour/, 4],
  [/arche/, 12],
  [/rail-01|muret/, 17],
  [/rochers-mur/, 3],
  [/wood_path/, 2],
  [/Rocks-neige/, 1.85],
  [/Rock|rock/, 3],
  [/Tas-de-bois|tronc/, 2.2],
  [/tree/, 2],
  [/luciole/, 0],
];

/** Radius that the chalet of an arrival takes; the game stands it there by itself. */
const ARRIVEE_M = 10;

const rayonDe = ({ t, s = 1 }: Objet): number => {
  const rayon = ENCOMBREMENT.find(([quoi]) => quoi.test(t))?.[1] ?? 1.2;
  return /tree|tronc|Chalet|Rocher|Rocks|Tas-de-bois|Arbres-morts/.test(t) ? rayon * s : rayon;
};

export type Feuille = ReturnType<typeof creeFeuille>;

/** The ground must be final: slabs and slopes are read from it. */
export function creeFeuille(pistes: readonly TracePiste[], courses: readonly Course[]) {
  const objets: Objet[] = [];
  const bord = distanceAuxTraces(pistes, 120);
  const lignes = courses.flatMap((c) =>
    c.chemins.map((p) => p.map(([x, z]): PointPiste => [x, z, 0])),
  );
  const ligne = distanceAuxTraces(lignes, 40);
  const plaques = COULOIRS.map((c) => formePlaque(c, hSolDessine, worldMeters));
  const coulees = distanceAuxTraces(
    plaques.map((p): PointPiste[] => [
      [p.x, p.z, 2 * p.a + 6],
      [p.x + p.dx * (p.b + 60), p.z + p.dz * (p.b + 60), 2 * p.a + 6],
    ]),
    40,
  );
  const geneSaut = genentSauts();
  const etoiles = lisEtoiles().map(({ u, v }) => ({ x: wX(u), z: wZ(v) }));
  const sol = (x: number, z: number): number => hSolDessine(enCarte(x), enCarte(z));

  return {
    objets,
    plaques,
    sol,
    /** Metres from the nearest groomed edge, below 0 on a piste; at most 120. */
    bord,
    /** Slope in degrees over 12 m. */
    pente(x: number, z: number): number {
      const g = Math.hypot(sol(x + 6, z) - sol(x - 6, z), sol(x, z + 6) - sol(x, z - 6)) / 12;
      return (Math.atan(g) * 180) / Math.PI;
    },
    pose(...nouveaux: Objet[]): void {
      objets.push(...nouveaux);
    },
    /** Metres that a foot `rayon` metres wide must sink to reach the snow on its lower side. */
    creux(x: number, z: number, rayon: number): number {
      const coins = [-1, 1].flatMap((a) => [-1, 1].map((b) => sol(x + a * rayon, z + b * rayon)));
      return +Math.max(0, sol(x, z) - Math.min(...coins)).toFixed(2);
    },
    /**
     * Whether a new object disturbs nobody: ways, jumps, avalanches, what stands already. What lies
     * along the ways takes only a part of its radius across them.
     */
    libre(objet: Objet, { piste = 4, course = 14, part = 1 }: Ecarts = {}): boolean {
      const { x, z } = objet;
      const rayon = rayonDe(objet);
      const travers = part * rayon;
      if (bord(x, z) < piste + travers || ligne(x, z) < course + travers) return false;
      if (coulees(x, z) < rayon || geneSaut(x, z, rayon, travers)) return false;
      if (ARRIVEES.some((a) => Math.hypot(a.wx - x, a.wz - z) < rayon + ARRIVEE_M)) return false;
      if (etoiles.some((e) => Math.hypot(e.x - x, e.z - z) < rayon + ETOILE_M)) return false;
      return objets.every((o) => Math.hypot(o.x - x, o.z - z) > rayon + rayonDe(o));
    },
    /** The place `s` metres down a piste and `o` metres to the right of its axis. */
    at(nom: string, s: number, o = 0): Repere {
      const piste = pisteNommee(pistes, nom);
      const p = enChemin(piste, Math.min(s, longueurDe(piste)));
      return { ...p, x: p.x - p.dz * o, z: p.z + p.dx * o };
    },
    /** Half of a piste's groomed width `s` metres down it. */
    demi(nom: string, s: number): number {
      const p = this.at(nom, s);
      return -bord(p.x, p.z);
    },
  };
}

/** Heading of what looks at the summit. */
export const versLeCentre = (x: number, z: number): number => Math.atan2(-x, -z);
/** Heading of what rises or looks along a direction (+Z of its model) … */
export const face = ({ dx, dz }: Pick<Repere, 'dx' | 'dz'>): number => Math.atan2(dx, dz);
/** … and of what lies or points along it (+X). */
export const long = ({ dx, dz }: Pick<Repere, 'dx' | 'dz'>): number => Math.atan2(-dz, dx);

/** A house that looks at the summit, unless told otherwise, its door a little above the snow. */
export const chalet = (n: number, x: number, z: number, r = versLeCentre(x, z)): Objet => ({
  t: `glb:Chalets/Chalet-0${n}.glb`,
  x,
  z,
  r,
  k: 0.5,
});

/** Half of a house from gable to gable, roof included. */
const DEMI_MAISON = 5.7;

/** Metres from the middle of a house to `m` metres before its front. */
export const devant = ({ s = 1 }: Objet, m: number): number => DEMI_MAISON * s + m;

/** A place in an object's own frame: `cote` toward its +X, `avant` toward its +Z. */
export function pres(
  { x, z, r = 0 }: Objet,
  cote: number,
  avant: number,
): { x: number; z: number } {
  const [c, s] = [Math.cos(r), Math.sin(r)];
  return { x: x + cote * c + avant * s, z: z - cote * s + avant * c };
}

/** Draws `n` objects from `tire` that `libre` accepts; fewer where there is no room. */
export function seme(
  feuille: Feuille,
  n: number,
  graine: number,
  tire: (alea: () => number) => Objet | null,
  ecarts?: Ecarts,
): Objet[] {
  const alea = creeTirage(graine);
  const semes: Objet[] = [];
  for (let essai = 0; essai < 60 * n && semes.length < n; essai++) {
    const objet = tire(alea);
    if (!objet || !feuille.libre(objet, ecarts)) continue;
    feuille.pose(objet);
    semes.push(objet);
  }
  return semes;
}
