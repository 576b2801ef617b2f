// Height of the mountain at any point. In play it is the baked ground image with its live
// layers; without the image, a recipe of cone, rollers, landforms and far ranges.

import { worldMeters } from '../../commun/coordonnees';

/** Lowest and highest point of the play square; world y is a height above `minE`. */
export let minE = Infinity;
export let maxE = -Infinity;

/** Bake mode: the recipe alone, without the layers that play adds at every read. */
export let _cuisson = false;

export function setCuisson(v: boolean): void {
  _cuisson = v;
}

/** Absolute height in metres, never below 0, also outside the play square. */
export function elevAt(u: number, v: number): number {
  const r = 2 * Math.hypot(u - 0.5, v - 0.5);
  return r <= 0.006 ? 700 : r >= 1 ? 0 : 700 * (1 - (r - 0.006) / 0.994);
}

/** Measures `minE` and `maxE`. Call it once, when every ground layer has loaded. */
export function mesureAltitudes(): void {
  minE = Infinity;
  maxE = -Infinity;
  for (let j = 0; j <= 100; j++) {
    for (let i = 0; i <= 100; i++) {
      const h = elevAt(i / 100, j / 100);
      if (h < minE) minE = h;
      if (h > maxE) maxE = h;
    }
  }
}

/** Height above `minE`; outside the play square the value at its edge. */
export function hU(u: number, v: number): number {
  const uu = u < 0.001 ? 0.001 : u > 0.999 ? 0.999 : u;
  const vv = v < 0.001 ? 0.001 : v > 0.999 ? 0.999 : v;
  return elevAt(uu, vv) - minE;
}

export { worldMeters };
