// The small functions that nearly every feature uses.

export function clampv(v: number, a: number, b: number): number {
  return v < a ? a : v > b ? b : v;
}

export function lerpv(a: number, b: number, t: number): number {
  return a + (b - a) * t;
}

/** From 0 to 1 as `t` does, with flat ends. */
export function doux(t: number): number {
  const s = clampv(t, 0, 1);
  return s * s * (3 - 2 * s);
}

/** 0 before `e0`, 1 after `e1`, with flat ends between. */
export function smooth(e0: number, e1: number, x: number): number {
  return doux((x - e0) / (e1 - e0));
}

/** For reports and stored figures: no more digits than anybody reads. */
export function arrondi(v: number, decimales = 2): number {
  return Number(v.toFixed(decimales));
}

/** A figure as French texts write it: "1,25". */
export function virgule(n: number, decimales: number): string {
  return n.toFixed(decimales).replace('.', ',');
}

/** For what runs many times in an image: `Math.hypot` takes memory at each call. */
export function longueur(x: number, z: number): number {
  return Math.sqrt(x * x + z * z);
}

function etale(n: number): number {
  n = (n | (n << 8)) & 0x00ff00ff;
  n = (n | (n << 4)) & 0x0f0f0f0f;
  n = (n | (n << 2)) & 0x33333333;
  return (n | (n << 1)) & 0x55555555;
}

function seize(t: number): number {
  return clampv(Math.round(t * 65535), 0, 65535);
}

/** Rank along a curve that fills the map, so that neighbours on it are neighbours on the ground. */
export function rangMorton(u: number, v: number): number {
  return etale(seize(u)) | (etale(seize(v)) << 1);
}
