// What a race is, when a gate counts as crossed, and how its times are written.

/** A marked run across the mountain, one entry of the race file. Points are [x, z] in metres. */
export interface Course {
  nom?: string;
  depart: [number, number];
  dirD: [number, number];
  arrivee: [number, number];
  dirA: [number, number];
  largeur?: number;
  longueur?: number;
}

/** A line to cross: its centre, the unit direction in which it counts, its width in metres. */
export interface Porte {
  x: number;
  z: number;
  dx: number;
  dz: number;
  largeur: number;
}

/**
 * Does the move from a to b (metres) cross the gate, in its direction and inside its opening?
 * Tested on the whole move, so that no speed can jump over a gate.
 */
export function franchie(porte: Porte, ax: number, az: number, bx: number, bz: number): boolean {
  const sa = (ax - porte.x) * porte.dx + (az - porte.z) * porte.dz;
  const sb = (bx - porte.x) * porte.dx + (bz - porte.z) * porte.dz;
  if (!(sa < 0 && sb >= 0)) return false;
  const t = sa / (sa - sb);
  const cx = ax + (bx - ax) * t;
  const cz = az + (bz - az) * t;
  return Math.abs((cx - porte.x) * -porte.dz + (cz - porte.z) * porte.dx) <= porte.largeur / 2;
}

/** Text of a race time: "42.37 s", "1 min 05.30 s". */
export function formateTemps(ms: number): string {
  const centiemes = Math.round(ms / 10);
  if (centiemes < 6000) return `${(centiemes / 100).toFixed(2)} s`;
  const reste = ((centiemes % 6000) / 100).toFixed(2).padStart(5, '0');
  return `${Math.floor(centiemes / 6000)} min ${reste} s`;
}
