// Shape of a feather flag: a tall, narrow cloth on a mast that leans forward. It rises fast and comes
// back to the mast at its tip.

/** Height with the mast, width of the cloth, and how far the tip leans forward, in metres. */
export const FF_HAUT = 3.4;
export const FF_LARG = 0.95;
export const FF_COURBE = 0.2;

/** Width of the cloth at a share of the height. */
export function ffLargeur(t: number): number {
  return FF_LARG * Math.max(0, t) ** 0.35 * Math.sqrt(Math.max(0, 1 - t ** 3));
}

/** How far mast and cloth lean forward there. */
export function ffAvance(t: number): number {
  return FF_COURBE * t * t;
}
