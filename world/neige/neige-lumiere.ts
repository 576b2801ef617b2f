// What a matte level does to the roughness of snow and to its moon sheen.

/** Roughness at matte level `matite` (0 to 1), between the bare and the matte value. */
export function rugositeNeige(matite: number, nue: number, mate: number): number {
  return nue + matite * (mate - nue);
}

/** Strength of the moon sheen at matte level `matite`; `reste` is the share left at full matte. */
export function lustreNeige(matite: number, nue: number, reste: number): number {
  return nue * (1 - matite * (1 - reste));
}
