// Height of the mountain at any point. In play it is the baked ground image with its live
// layers, rising into the mountains of the horizon; without that image, the recipe.

import { lerpv } from '../../commun/calcul';
import { worldMeters } from '../../commun/coordonnees';
import { pumptrackInjecte, pumptrackSur } from '../formes/pumptrack';
import { fnBossesAt } from '../formes/relief-fin';
import { montFondAt, montFondHas } from './mont-fond';
import { lointainDepuis, recetteSol } from './recette';
import { retoucheAt } from './retouche';
import { padsSur, SCULPTS, sculptAt } from './sculptures';
import { solAt, solHas } from './sol';
import { solCouches } from './sol-couches';
import { litStocke } from './stocke';

/** Radius at which the mountains of the horizon begin to rise, and width of their blend. */
export const MF_R0 = 1.04;
export const MF_FONDU = 0.28;

/** Radius beyond which nothing is sculpted. */
const SCULPT_R = 1.05;

/** Lowest and highest point of the play square; world y is a height above `minE`. */
export let minE = Infinity;
export let maxE = -Infinity;

/** Bake mode: the recipe alone, without the layers that play adds at every read. */
export let cuissonEnCours = false;

/** Whoever sets the mode puts back the value that it found. */
export function setCuisson(v: boolean): void {
  cuissonEnCours = v;
}

const MTN = lointainDepuis(litStocke('crivane.mtn'));

/** Share with which the mountains of the horizon count at radius r. */
export function mfPoids(r: number): number {
  return r <= MF_R0 ? 0 : Math.min(1, (r - MF_R0) / MF_FONDU);
}

/** Metres that an author has sculpted since the ground was baked. */
function sculpteAt(u: number, v: number): number {
  if (SCULPTS.length === 0 || Math.hypot(u - 0.5, v - 0.5) >= SCULPT_R / 2) return 0;
  return sculptAt(u, v);
}

/** Baked ground with its live layers, without the horizon. */
export function solBase(u: number, v: number): number {
  const h = solCouches(solAt(u, v) + sculpteAt(u, v), retoucheAt(u, v), u, v, worldMeters);
  return padsSur(h, u - 0.5, v - 0.5);
}

function elevCuite(u: number, v: number): number {
  const h = solBase(u, v);
  if (!montFondHas()) return h;
  const dx = u - 0.5;
  const dy = v - 0.5;
  const w = mfPoids(2 * Math.hypot(dx, dy));
  if (w <= 0) return h;
  const m = montFondAt(dx * worldMeters, dy * worldMeters);
  return m > h ? lerpv(h, m, w) : h;
}

function elevRecette(u: number, v: number): number {
  let h = recetteSol(u, v, MTN) + sculpteAt(u, v);
  if (!cuissonEnCours) {
    h += retoucheAt(u, v) + fnBossesAt(u, v, worldMeters);
    h = solCouches(h, 0, u, v, worldMeters);
    h = pumptrackSur(h, u, v, worldMeters);
  }
  return padsSur(h, u - 0.5, v - 0.5);
}

/** Absolute height in metres, never below 0, also outside the play square. */
export function elevAt(u: number, v: number): number {
  return solHas() && !cuissonEnCours ? elevCuite(u, v) : elevRecette(u, v);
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

pumptrackInjecte(elevAt, worldMeters);
