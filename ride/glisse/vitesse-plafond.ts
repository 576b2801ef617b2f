// Caps that never take speed away: a sled that is already faster keeps what it has, and only the
// drag brings it down.

export const reglages = {
  /** Caps never take away what a boost has given. */
  ENABLE_BOOST_EXCEDENT: true,
  /** Nor do those of landings and of edges that grip again. */
  ENABLE_RELANCE_SANS_COUPE: true,
};

/** Highest speed that this step may end with. */
export function plafondGlisse(plafond: number, vitesse: number, garde: boolean): number {
  return garde ? Math.max(plafond, vitesse) : plafond;
}

/** Speed after a gain to `voulue`. */
export function gainPlafonne(
  vitesse: number,
  voulue: number,
  plafond: number,
  garde: boolean,
): number {
  const gain = Math.min(voulue, plafond);
  return garde ? Math.max(vitesse, gain) : gain;
}
