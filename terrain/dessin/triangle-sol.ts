// How the drawn snow joins four nodes: by two flat triangles.

/**
 * Height in a cell at shares ti, tj of it along x and z. The mesh cuts each cell from (i, j + 1) to
 * (i + 1, j).
 */
export function hauteurCase(
  h00: number,
  h10: number,
  h01: number,
  h11: number,
  ti: number,
  tj: number,
): number {
  if (ti + tj <= 1) return h00 + (h10 - h00) * ti + (h01 - h00) * tj;
  return h11 + (h01 - h11) * (1 - ti) + (h10 - h11) * (1 - tj);
}
