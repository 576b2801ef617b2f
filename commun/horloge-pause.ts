// Clocks for what must look the same at any display rate: a measured step for each caller,
// and a wall clock from which pauses are taken out.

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

export interface HorlogePause {
  /** Starts or ends a pause; repeated requests count once. */
  pause(on: boolean): void;
  /** Now in milliseconds, without the time spent in pause. */
  lit(): number;
}

export function creeHorlogePause(maintenant = (): number => performance.now()): HorlogePause {
  let debutPause: number | null = null;
  let dureePause = 0;
  return {
    pause(on) {
      if (on) {
        debutPause ??= maintenant();
      } else if (debutPause !== null) {
        dureePause += maintenant() - debutPause;
        debutPause = null;
      }
    },
    lit() {
      return (debutPause ?? maintenant()) - dureePause;
    },
  };
}
