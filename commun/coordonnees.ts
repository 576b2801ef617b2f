// Map coordinates u, v in [0, 1] across the play square, metres from the summit, and the
// 48 m cells by which small things along the pistes are found again.

/** Side of the play square in metres. */
export const worldMeters = 5000;

export const CELL_M = 48;

export function wX(u: number): number {
  return (u - 0.5) * worldMeters;
}

export function wZ(v: number): number {
  return (v - 0.5) * worldMeters;
}

/** Map coordinate, u or v, of a place in metres from the summit along x or z. */
export function enCarte(m: number): number {
  return m / worldMeters + 0.5;
}

/** Key of the cell that holds the point x, z, in metres from the summit. */
export function cleCase(x: number, z: number): number {
  return Math.trunc(x / CELL_M) * 100003 + Math.trunc(z / CELL_M);
}
