// Flowing snow that has caught the sled: it pushes it along and slows it down to its own speed for a
// while. Steering stays the player's.
import { worldMeters } from '../../commun/coordonnees';
import { lugeEcrite, PAS_S, VITESSE_MS } from '../../etat/etat-luge';
import { lugePoussee } from './remise-luge';

export const reglages = {
  /** Seconds for which the snow holds the sled, less and less. */
  AVAL_EMPORT: 2.4,
  /** Share of the difference of speeds that it takes in a second. */
  AVAL_FREIN: 1.4,
};

/** Snow that moves at `v` m/s along the unit vector dx, dz takes hold of the sled. */
export function emporte(dx: number, dz: number, v: number): void {
  const e = lugeEcrite;
  e.avalT = reglages.AVAL_EMPORT;
  e.avalDX = dx;
  e.avalDZ = dz;
  e.avalV = v;
}

/** Each step. */
export function emportPas(): void {
  const e = lugeEcrite;
  if (e.avalT <= 0) return;
  e.avalT = Math.max(0, e.avalT - PAS_S);
  const tient = e.avalT / reglages.AVAL_EMPORT;
  const flot = e.avalV / VITESSE_MS;
  if (e.s > flot) e.s += (flot - e.s) * Math.min(1, reglages.AVAL_FREIN * tient * PAS_S);
  const pousse = (e.avalV * tient * PAS_S) / worldMeters;
  lugePoussee(e.rx + e.avalDX * pousse, e.rz + e.avalDZ * pousse);
}
