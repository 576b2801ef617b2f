// A landing in numbers: how much snow it throws up, how deep a hollow it leaves, and where each
// puff goes. Metres, seconds.

import { clampv } from '../../commun/calcul';
import { hasardDans } from '../../commun/hasard';
import type { Point } from './gerbe-ejection';

export const RECEPTION_NEIGE = {
  /** Rider and sled, for the energy alone. */
  MASSE_KG: 80,
  /** Speed into the snow of a landing that counts as 1. */
  V_REF: 6,
  PARTICULES_GAIN: 4,
  MAX: 2200,
  /** Half the width and half the length of what touches the snow. */
  DEMI_LARGEUR: 0.78,
  DEMI_LONGUEUR: 1.1,
  /** Snow comes out beside the runners, this far from the axis as shares of the half width. */
  LOBE: [0.62, 0.92] as const,
  /** Outward, sideways in a crooked landing, and upward, as shares of the jet's speed. */
  LOBE_JET: [0.05, 1.2] as const,
  TRAVERS_JET: [0.3, 1] as const,
  MONTE: [0.1, 0.6] as const,
  /** Shares of the burst's speed with which puffs leave, and of the sled's that they keep. */
  JET: [0.3, 1.1] as const,
  EMPORTE: [0, 0.4] as const,
  /** Seconds for which the sled throws it, most of it at first. All at once it would be two balls. */
  DUREE_S: 0.4,
  /** How much one puff covers, against one of the runners' spray: so many lie over each other. */
  VOILE: 0.3,
  /** Outward in the circular burst, as shares of the jet's speed at its edge. */
  ROND_JET: [0.045, 0.145] as const,
  /** How much more comes from the runner that leads. */
  TRAVERS_BIAIS: 0.44,
};

export interface DoseReception {
  energie: number;
  nombre: number;
  /** Speed of the burst. */
  jet: number;
  /** Size of the hollow, how much longer than wide it is, and its depth from 0 to 1. */
  k: number;
  elong: number;
  profondeur: number;
  /** What it was reckoned from. */
  vNormal: number;
  damage: number;
  contact: number;
}

/**
 * How far across its runners a sled that heads for `yaw` lands: 0 along them, forward or back, 1
 * straight toward its side 1.
 */
export function traversReception(yaw: number, vx: number, vz: number): number {
  const l = Math.hypot(vx, vz);
  return l > 1e-9 ? clampv((vx * Math.cos(yaw) - vz * Math.sin(yaw)) / l, -1, 1) : 0;
}

/**
 * Size of a landing's hollow, and how much longer than wide it is, by the speeds down and ahead in m/s.
 * `vRef` gives the size 1.
 */
export function dimensionsChoc(vv: number, vh: number, vRef: number, elongMax: number) {
  const v = Math.max(0.6, vv);
  return { k: clampv(Math.cbrt(v / vRef), 0.55, 2), elong: clampv(vh / v, 1, elongMax) };
}

/**
 * `vNormal` is the speed into the snow; `contact` (0 to 1) says how much of a flight it was, and
 * `damage` how packed the snow is. The hollow is at most `elongMax` times longer than wide.
 */
export function doseReceptionNeige(
  vNormal: number,
  vHorizontal: number,
  damage: number,
  contact: number,
  elongMax = 2.5,
): DoseReception {
  const { MASSE_KG, V_REF, PARTICULES_GAIN, MAX } = RECEPTION_NEIGE;
  const v = Math.max(0, vNormal);
  const c = clampv(contact, 0, 1);
  const energie = 0.5 * MASSE_KG * v * v * c;
  const e = energie / (0.5 * MASSE_KG * V_REF * V_REF);
  const q = e / (0.7 + e);
  const meuble = 1 - 0.8 * clampv(damage, 0, 1);
  const nombre = energie > 0 ? (70 + 480 * q) * PARTICULES_GAIN * meuble * c : 0;
  return {
    energie,
    nombre: Math.min(MAX, Math.round(nombre)),
    jet: (1.3 + 5.7 * Math.sqrt(q)) * Math.sqrt(meuble),
    k: clampv((e * meuble) ** (1 / 6), 0.55, 1.45),
    elong: dimensionsChoc(v, vHorizontal, V_REF, elongMax).elong,
    profondeur: q * meuble,
    vNormal: v,
    damage,
    contact: c,
  };
}

export interface Reception {
  x: number;
  z: number;
  yaw: number;
  vx: number;
  vz: number;
  travers: number;
  /** Off, the snow bursts in a circle under the sled instead of leaving both runners. */
  lisible: boolean;
  normale: Point;
  /** Height of the snow at a place. */
  sol: (x: number, z: number) => number;
  dose: DoseReception;
}

const R = Math.random;
const lieu: Point = { x: 0, y: 0, z: 0 };
const vitesse: Point = { x: 0, y: 0, z: 0 };
/** Where a puff is born, in metres to the side of the sled and behind it, and which way it flies. */
const jet = { cote: 0, arriere: 0, versCote: 0, versArriere: 0 };

/** A low fan from each runner; they lean toward the side that leads the more the sled lands across. */
function jetPatin(travers: number): void {
  const r = RECEPTION_NEIGE;
  const force = Math.abs(travers);
  const mene = travers < 0 ? -1 : 1;
  const cote =
    force > 1e-6 ? (R() < 0.5 + r.TRAVERS_BIAIS * force ? mene : -mene) : jet.cote > 0 ? -1 : 1;
  jet.cote = cote * hasardDans(r.LOBE) * r.DEMI_LARGEUR;
  jet.arriere = (2 * R() - 1) * 0.38 * (1 - 0.15 * force) * r.DEMI_LONGUEUR;
  jet.versCote =
    cote * hasardDans(r.LOBE_JET) * (1 - force) + mene * hasardDans(r.TRAVERS_JET) * force;
  jet.versArriere = (2 * R() - 1) * (0.055 - 0.025 * force);
}

/** Anywhere under the sled, and away from its middle. */
function jetRond(): void {
  const r = RECEPTION_NEIGE;
  const rayon = Math.sqrt(R());
  const a = 2 * Math.PI * R();
  const [cote, arriere] = [rayon * Math.cos(a), rayon * Math.sin(a)];
  const dehors = hasardDans(r.ROND_JET);
  jet.cote = cote * r.DEMI_LARGEUR;
  jet.arriere = arriere * r.DEMI_LONGUEUR;
  jet.versCote = cote * dehors;
  jet.versArriere = arriere * dehors;
}

/**
 * Throws `n` puffs of a landing's snow along the sled's way in the last `dt` seconds. `emet` gets the
 * same two records each time.
 */
export function emetReceptionNeige(
  o: Reception,
  emet: (lieu: Point, vitesse: Point, sol: number) => void,
  n = o.dose.nombre,
  dt = 0,
): void {
  const { yaw, vx, vz, normale, dose } = o;
  const r = RECEPTION_NEIGE;
  const [fx, fz] = [Math.sin(yaw), Math.cos(yaw)];
  for (let i = 0; i < n; i++) {
    if (o.lisible) jetPatin(o.travers);
    else jetRond();
    const depuis = dt * R();
    lieu.x = o.x - vx * depuis + fz * jet.cote - fx * jet.arriere;
    lieu.z = o.z - vz * depuis - fx * jet.cote - fz * jet.arriere;
    const sol = o.sol(lieu.x, lieu.z);
    lieu.y = sol + 0.05 + 0.18 * R();

    const force = dose.jet * hasardDans(r.JET);
    const emporte = hasardDans(r.EMPORTE);
    vitesse.x = (fz * jet.versCote - fx * jet.versArriere) * force + vx * emporte;
    vitesse.y = force * hasardDans(r.MONTE);
    vitesse.z = (-fx * jet.versCote - fz * jet.versArriere) * force + vz * emporte;
    // On a side slope nothing is thrown into the ground.
    const hors = vitesse.x * normale.x + vitesse.y * normale.y + vitesse.z * normale.z;
    const manque = Math.max(0, 0.1 * force - hors);
    vitesse.x += normale.x * manque;
    vitesse.y += normale.y * manque;
    vitesse.z += normale.z * manque;
    emet(lieu, vitesse, sol);
  }
}
