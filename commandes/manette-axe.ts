// Response of a stick's axis.

/** Share of the travel around rest that counts as rest. */
export const SHAPE_DZ = 0.12;

/** Dead zone, then a gentle start and a gentle end; the sign stays. No pad says more than the whole travel. */
export function shapeAxis(v: number): number {
  const a = Math.min(1, Math.abs(v));
  if (a <= SHAPE_DZ) return 0;
  const n = (a - SHAPE_DZ) / (1 - SHAPE_DZ);
  return Math.sign(v) * (n < 0.5 ? 2 * n * n : 1 - (2 - 2 * n) ** 2 / 2);
}
