// The one altitude that players read: what is left of the way from the summit to the foot.
// It depends on the place alone, so reshaping the ground never makes a riddle wrong.
import { worldMeters } from '../../commun/coordonnees';

export const ALTI_SOMMET = worldMeters / 2;
export const ALTI_PIED = 0;
/** Step in metres in which riddles and map speak. */
export const ALTI_PAS = 25;
/** Metres between two circles of the map; every `ALTI_GRAD_M` one is stronger. */
export const ALTI_GRAD = 250;
export const ALTI_GRAD_M = 500;

export interface Graduation {
  alt: number;
  r: number;
  maitre: boolean;
}

/** 0 at the summit, 1 at the middle of each side of the map. */
export function rayonNorm(u: number, v: number): number {
  return 2 * Math.hypot(u - 0.5, v - 0.5);
}

/** Figure of the HUD in whole metres, never below 0. */
export function altiBrut(r: number): number {
  return Math.max(0, Math.round(ALTI_SOMMET * (1 - r)));
}

export function altiDeRayon(r: number): number {
  return Math.round((ALTI_SOMMET * (1 - r)) / ALTI_PAS) * ALTI_PAS;
}

/** Figure of riddles and map, in steps of 25 m; negative beyond the foot. */
export function altimetre(u: number, v: number): number {
  return altiDeRayon(rayonNorm(u, v));
}

export function rayonDeAlti(alt: number): number {
  return 1 - alt / ALTI_SOMMET;
}

/** Height circles between summit and foot, from the top; neither end has one. */
export function graduations(pasM?: number): Graduation[] {
  const pas = pasM || ALTI_GRAD;
  const cercles: Graduation[] = [];
  for (let alt = ALTI_SOMMET - pas; alt > ALTI_PIED; alt -= pas) {
    cercles.push({ alt, r: rayonDeAlti(alt), maitre: alt % ALTI_GRAD_M === 0 });
  }
  return cercles;
}
