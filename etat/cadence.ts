// Turns the measured length of an image into simulation steps. A display that is steady enough
// gets a whole number of steps, so that nothing has to be shown between two of them.

/** Steps from which an image counts as a hiccup: played as measured, and not learned. */
const ACCROC = 3;
/** Relative distance to a whole number within which a steady image snaps to it. */
const CALAGE = 0.12;

export interface Cadence {
  /** Steps per image, smoothed. */
  lisse: number;
  /** Mean distance between an image and the smoothed length, in steps. */
  gigue: number;
  /** The image was snapped to a whole number of steps. */
  cale: boolean;
  /** Steps that the image plays. */
  pas: number;
}

export function creeCadence(): Cadence {
  return { lisse: 1, gigue: 0, cale: true, pas: 1 };
}

/**
 * Learns an image of `pasBrut` steps and decides how many it plays. Above `seuilGigue` nothing
 * snaps: an uneven whole number of steps shows as jumps, a fraction doesn't.
 */
export function actualiseCadence(etat: Cadence, pasBrut: number, seuilGigue: number): Cadence {
  let p = pasBrut;
  if (pasBrut < ACCROC) p = etat.lisse = 0.85 * etat.lisse + 0.15 * pasBrut;
  etat.gigue = 0.9 * etat.gigue + 0.1 * Math.abs(pasBrut - etat.lisse);
  const n = Math.round(p);
  etat.cale = n >= 1 && Math.abs(p - n) < CALAGE * n && etat.gigue < seuilGigue;
  etat.pas = etat.cale ? n : p;
  return etat;
}
