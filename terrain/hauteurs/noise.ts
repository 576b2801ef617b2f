// Noise of the mountain. Game and workshops must compute the same ground to the last bit, so
// the arithmetic here never changes: another rounding is another mountain.

/** Smootherstep of x held to [0, 1]; slope and curvature are 0 at both ends. */
export function ssm(x: number): number {
  const t = x < 0 ? 0 : x > 1 ? 1 : x;
  return t * t * t * (t * (6 * t - 15) + 10);
}

/** Stable draw in [0, 1) for a lattice point; the integers wrap at 32 bits. */
export function hash2(i: number, j: number): number {
  let n = Math.imul(i, 73856093) ^ Math.imul(j, 19349663);
  n = Math.imul(n ^ (n >>> 13), 1274126177);
  return ((n ^ (n >>> 16)) >>> 0) / 4294967296;
}

function fondu(t: number): number {
  return t * t * t * (t * (t * 6 - 15) + 10);
}

/** Value noise in [0, 1), one draw per unit. */
export function vnoise(x: number, y: number): number {
  const xi = Math.floor(x);
  const yi = Math.floor(y);
  const u = fondu(x - xi);
  const v = fondu(y - yi);
  const a = hash2(xi, yi);
  const b = hash2(xi + 1, yi);
  const c = hash2(xi, yi + 1);
  const d = hash2(xi + 1, yi + 1);
  return a + (b - a) * u + (c - a) * v + (a - b - c + d) * u * v;
}

function _pgrad(ix: number, iy: number, x: number, y: number): number {
  const angle = hash2(ix, iy) * 6.2831853;
  return Math.cos(angle) * (x - ix) + Math.sin(angle) * (y - iy);
}

/** Gradient noise: 0 at lattice points, peaks between them, within ±0.7071. */
export function pnoise(x: number, y: number): number {
  const xi = Math.floor(x);
  const yi = Math.floor(y);
  const u = fondu(x - xi);
  const v = fondu(y - yi);
  const a = _pgrad(xi, yi, x, y);
  const b = _pgrad(xi + 1, yi, x, y);
  const c = _pgrad(xi, yi + 1, x, y);
  const d = _pgrad(xi + 1, yi + 1, x, y);
  const bas = a + (b - a) * u;
  const haut = c + (d - c) * u;
  return bas + (haut - bas) * v;
}

/**
 * Seeded draws in [0, 1], the same on every run. The product passes 2^53 and is meant to lose
 * its low bits: an exact step would place other landforms.
 */
export function creeTirage(graine: number): () => number {
  let s = graine;
  return () => {
    s = (s * 1103515245 + 12345) % 2147483648;
    return s / 2147483647;
  };
}
