// The small functions that nearly every feature uses.

export function clampv(v: number, a: number, b: number): number {
  return v < a ? a : v > b ? b : v;
}

export function lerpv(a: number, b: number, t: number): number {
  return a + (b - a) * t;
}

/** 0 before `e0`, 1 after `e1`, with flat ends between. */
export function smooth(e0: number, e1: number, x: number): number {
  const t = clampv((x - e0) / (e1 - e0), 0, 1);
  return t * t * (3 - 2 * t);
}

/** For what runs many times in an image: `Math.hypot` takes memory at each call. */
export function longueur(x: number, z: number): number {
  return Math.sqrt(x * x + z * z);
}
