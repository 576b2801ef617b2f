// The way from the summit to a start arch.

/** Metres from the summit to the start of each slope's axis, where fireflies gather. */
export const DEP_R = 9;

export interface AxeDepart {
  /** Unit direction from the summit to the arch, in x, z. */
  dir: [number, number];
  /** Metres from the summit. */
  dist: number;
}

/** The ray from the summit through the point x, z (metres). */
export function axeDepuisSommet(x: number, z: number): AxeDepart {
  const dist = Math.hypot(x, z);
  return { dir: dist > 0 ? [x / dist, z / dist] : [0, 1], dist };
}
