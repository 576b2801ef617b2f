// Did the rotation count?

export interface VerdictRotation {
  /** Nearest number of half-turns. */
  demi: number;
  credite: boolean;
  /** Large enough to be meant. */
  tentee: boolean;
  /** Meant, but not credited. */
  ratee: boolean;
}

/** `spin` and `seuil` in radians, `tol` in half-turns. */
export function verdictRotation(spin: number, tol: number, seuil: number): VerdictRotation {
  const h = spin / Math.PI;
  const n = Math.round(h);
  const credite = Math.abs(n) >= 1 && Math.abs(h - n) < tol;
  const tentee = Math.abs(spin) > seuil;
  return { demi: Math.abs(n), credite, tentee, ratee: tentee && !credite };
}
