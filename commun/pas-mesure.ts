// Measured steps, for what must look the same at any display rate.

/** Longest step in seconds that a measured clock hands out, after a stall or a hidden page. */
const PLAFOND_S = 0.1;

/**
 * A caller's own measured step. The returned function takes the fixed step to answer with on
 * its first call, then gives the seconds since its previous call. Share it with nobody.
 */
export function creePasMesure(plafond = PLAFOND_S): (dtRecu: number) => number {
  let t0 = 0;
  return (dtRecu) => {
    const n = performance.now();
    const dt = t0 === 0 ? dtRecu : Math.min(plafond, (n - t0) / 1000);
    t0 = n;
    return dt;
  };
}
