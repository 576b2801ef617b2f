// Where the axis of a slope starts, and the way from the summit to a start arch.
import { worldMeters } from '../../commun/coordonnees';

/** Metres from the summit to the start of each slope's axis. */
export const DEP_R = 9;

export interface AxeDepart {
  /** Unit direction from the summit to the arch, in x, z. */
  dir: [number, number];
  distSommet_m: number;
  point: { x: number; z: number };
}

/** The ray from the summit through an arch at map point u, v. */
export function axeDepuisSommet(arche: { u: number; v: number }): AxeDepart {
  const du = arche.u - 0.5;
  const dv = arche.v - 0.5;
  const n = Math.hypot(du, dv);
  return {
    dir: n > 0 ? [du / n, dv / n] : [0, 1],
    distSommet_m: n * worldMeters,
    point: { x: du * worldMeters, z: dv * worldMeters },
  };
}
