// The live layers over a base height, in their one fixed order.

/** Ground from the base height `h` and the painted offset `retouche`. */
export function solCouches(
  h: number,
  retouche: number,
  _u: number,
  _v: number,
  _metres: number,
): number {
  return h + retouche;
}
