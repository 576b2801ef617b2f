// What a hit by an avalanche is worth, and how its blocks bounce. Numbers in, numbers out.

import { clampv } from '../../commun/calcul';

/** Longest time that one image may move an avalanche, in seconds. */
const DT_MAX_S = 0.1;

export interface Choquant {
  dx: number;
  dz: number;
  v: number;
}

/** Strength of a hit, 0 to 1: the speed between sled and snow over `reference`. */
export function impactAvalanche(
  cap: number,
  vitesse: number,
  b: Choquant,
  reference: number,
): number {
  const x = Math.sin(cap) * vitesse - b.dx * b.v;
  const z = Math.cos(cap) * vitesse - b.dz * b.v;
  return Math.min(1, Math.hypot(x, z) / reference);
}

/** Time by which an image of `dt` seconds moves the avalanches. */
export function tempsAvalanche(dt: number, ralenti = 1): number {
  return clampv(dt, 0, DT_MAX_S) * ralenti;
}

/** The pumptrack's race is ridden without avalanches. */
export function avalancheCourseCoupee(course?: { nom?: string } | null): boolean {
  return /pumptrack/i.test(course?.nom ?? '');
}

export interface Rebondissant {
  /** Vertical speed, height above the place where it rests, speed along the ground. */
  vy: number;
  hb: number;
  v: number;
}

/**
 * One step of a vertical bounce; true when it touched the ground. The ground's roughness throws a
 * body up again by a share of its speed, so what moves keeps hopping.
 */
export function rebondBloc(
  b: Rebondissant,
  dt: number,
  g: number,
  restitution: number,
  asperite: number,
  seuil: number,
): boolean {
  if (!(dt > 0)) return false;
  b.vy -= g * dt;
  b.hb += b.vy * dt;
  if (b.hb > 0) return false;
  const choc = -b.vy;
  b.hb = 0;
  b.vy = (choc > seuil ? choc * restitution : 0) + b.v * asperite;
  return true;
}
