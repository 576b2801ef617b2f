// Map coordinates u, v in [0, 1] across the play square, metres from the summit, and the
// 48 m cells by which small things along the pistes are found again.

/** Side of the play square in metres. */
export const worldMeters = 5000;

export const CELL_M = 48;

/** Metres from the summit; `cote` is the side of the square, which laws are told. */
export function wX(u: number, cote = worldMeters): number {
  return (u - 0.5) * cote;
}

export function wZ(v: number, cote = worldMeters): number {
  return (v - 0.5) * cote;
}

/** Map coordinate, u or v, of a place in metres from the summit along x or z. */
export function enCarte(m: number, cote = worldMeters): number {
  return m / cote + 0.5;
}

/** Key of the cell that holds the point x, z, in metres from the summit. */
export function cleCase(x: number, z: number): number {
  return Math.trunc(x / CELL_M) * 100003 + Math.trunc(z / CELL_M);
}
