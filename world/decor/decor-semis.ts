// Seeded draw of trees and stones: the same mountain at every start.

/** A spot for one piece of decor. `h` is the height in metres to which its model is scaled. */
export interface placement {
  u: number;
  v: number;
  h: number;
  rotY: number;
  tilt?: number;
  /** Depth in the snow, in metres; the default of its kind when absent. */
  sink?: number;
}
