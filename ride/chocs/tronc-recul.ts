// How a log moves after a hit: it takes a share of the sled's speed at the point that was hit, and
// friction stops it. Hit off its middle it travels less and turns.

/** Real gravity: the log lies on real snow, whatever weight the flight of the sled has. */
const G_TERRE = 9.81;
/** Less than this nobody sees, in metres and in rad/s. */
const RECUL_MIN_M = 0.02;
const PIVOT_MIN_RAD_S = 0.02;

/** All in the horizontal plane, in metres and seconds. */
export interface ChocTronc {
  /** Unit direction of the push, and speed of the sled. */
  nx: number;
  nz: number;
  vms: number;
  /** Unit direction of the log, and the one across it. */
  ca: number;
  sa: number;
  px: number;
  pz: number;
  /** Squared radius of gyration. */
  k2: number;
  /** From the middle of the log to the point that was hit, along its axis. */
  bras?: number;
  /** Share of the sled's speed that the log takes. */
  part: number;
  mu: number;
  /** Farthest that it may go. */
  dmax: number;
}

export interface Recul {
  bouge: boolean;
  dx: number;
  dz: number;
  vit: number;
  reste: number;
  /** Turn about the vertical in rad/s; positive makes the heading grow. */
  om: number;
}

export function reculTronc(e: ChocTronc): Recul {
  const bras = e.bras ?? 0;
  const v = e.part * e.vms;
  const le = v * (e.nx * e.ca + e.nz * e.sa);
  // Only a push across the log turns it; what turns it doesn't carry it.
  const travers = (v * (e.nx * e.px + e.nz * e.pz)) / (1 + (bras * bras) / e.k2);
  const vx = le * e.ca + travers * e.px;
  const vz = le * e.sa + travers * e.pz;
  const vit = Math.hypot(vx, vz);
  const reste = Math.min(e.dmax, (vit * vit) / (2 * e.mu * G_TERRE));
  const om = (travers * bras) / e.k2;
  return {
    bouge: reste > RECUL_MIN_M || Math.abs(om) > PIVOT_MIN_RAD_S,
    dx: vit > 1e-6 ? vx / vit : e.nx,
    dz: vit > 1e-6 ? vz / vit : e.nz,
    vit,
    reste,
    om,
  };
}

/** Speed that friction leaves after `dt` seconds. */
export function pasRecul(vit: number, mu: number, dt: number): number {
  return Math.max(0, vit - mu * G_TERRE * dt);
}

/** The same for a turn; a long log resists more. */
export function pasPivot(om: number, mu: number, longueur: number, dt: number): number {
  const frein = ((3 * mu * G_TERRE) / Math.max(0.5, longueur)) * dt;
  return Math.sign(om) * Math.max(0, Math.abs(om) - frein);
}
