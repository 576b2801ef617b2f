// What snow is to the air, for the trial on the graphics card: how large and heavy its grains are.
import { clampv } from '../../commun/calcul';
import { G3 } from '../gerbe/gerbe-reglages';
import { GRAIN, type Matiere, MORCEAU, NUAGE } from '../gerbe/gerbe-v3';

/** Metres, seconds, kilograms. */
export const AERO_GERBE = {
  GRAVITE: 9.81,
  RHO_AIR: 1.2,
  VISCOSITE: 1.75e-5,
  RHO_GLACE: 917,
  RHO_MOTTE: 300,
  /** Longest part of a step. */
  PAS_MAX: 1 / 240,
  /** Diameters, from the finest grain to the coarsest. */
  FINE: [0.00008, 0.0002],
  POUDRE: [0.0002, 0.00065],
  GRAIN: [0.0008, 0.002],
  /** Turbulence as a share of the speed at birth, and how long it lasts. */
  TURBULENCE: 0.08,
  TEMPS_MELANGE: 0.35,
  /** Share of a jet's speed that the air in it has too, and the metres over which that air mixes with
   * the rest. In still air fine snow would drop at once. */
  AIR_DU_JET: 0.8,
  JET_M: 3,
  /** A puff thins as it spreads: it begins this much denser than in the game's own engine. */
  COUVRE: 2.5,
  /** What lies on the snow fades into it in this time. */
  DEPOT_FONDU: 0.22,
  /** Some puffs carry two flecks: how large each is drawn, and its share of what the puff covers. */
  TAILLE_GRAINS: 0.09,
  PART_GRAINS: 0.0081,
  GRAIN_SECONDAIRE: 2.4,
} as const;

export const AERO_AVALANCHE = {
  /** Share of its speed that snow gives to the air around it, and metres of air that it moves. */
  AIR_ENTRAINE: 0.3,
  LARGEUR: 5,
  HAUTEUR: 3,
  LONGUEUR: 7,
  /** Share of the puffs that are coarse grains, and diameters of both kinds. */
  PART_DENSE: 0.32,
  DENSE: [0.00065, 0.0016],
  FINE: [0.0001, 0.0003],
} as const;

export interface Grain {
  diametre: number;
  densite: number;
  /** How fast the puff spreads, in m²/s. */
  diffusion: number;
  /** Share of the puff that each fleck would take; 0 without flecks. */
  part: number;
}

/** How fast turbulence spreads what leaves at `vitesse`. */
const melange = (vitesse: number): number =>
  (AERO_GERBE.TURBULENCE * vitesse) ** 2 * AERO_GERBE.TEMPS_MELANGE;

/** Grains of a puff that is drawn `taille` large and leaves at `vitesse`. */
export function proprietesGrain(matiere: Matiere, taille: number, vitesse: number): Grain {
  const a = AERO_GERBE;
  if (matiere === MORCEAU) {
    return { diametre: taille / G3.M_TO_SIZE, densite: a.RHO_MOTTE, diffusion: 0, part: 0 };
  }
  const nuage = matiere === NUAGE;
  const grain = matiere === GRAIN;
  const [bas, haut] = nuage ? G3.SIZE_NUAGE : grain ? G3.SIZE_GRAIN : G3.SIZE_POWD;
  const [fin, gros] = nuage ? a.FINE : grain ? a.GRAIN : a.POUDRE;
  const rang = clampv((taille / (nuage ? G3.NU_VOL : G3.SIZE_MUL) - bas) / (haut - bas), 0, 1);
  return {
    diametre: fin * (gros / fin) ** rang,
    densite: a.RHO_GLACE,
    diffusion: grain ? 0 : melange(vitesse),
    part: grain ? 0 : a.PART_GRAINS,
  };
}

/** Grains of an avalanche's puff in place `i`: most are fine, and hang in the air for long. */
export function proprietesGrainAvalanche(i: number, vitesse: number): Grain {
  const { PART_DENSE, DENSE, FINE } = AERO_AVALANCHE;
  const q = (Math.imul(i, 2654435761) >>> 0) / 2 ** 32;
  const dense = q < PART_DENSE;
  const part = dense ? q / PART_DENSE : (q - PART_DENSE) / (1 - PART_DENSE);
  const [fin, gros] = dense ? DENSE : FINE;
  return {
    diametre: fin * (gros / fin) ** part,
    densite: AERO_GERBE.RHO_GLACE,
    diffusion: dense ? 0 : melange(vitesse),
    part: 0,
  };
}
