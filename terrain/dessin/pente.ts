// Slope that pulls the sled. It comes from a coarse height grid whose closed hollows are filled
// to the brim, so that the pull never leads into a pit that a sled can't leave.

import { worldMeters } from '../../commun/coordonnees';
import { hU } from '../hauteurs/elevation';

/** Nodes per side; the outer ones stand on the edges of the play square. */
const FN = 180;

/** Filled heights above `minE`, null until computed. */
let fH: Float32Array | null = null;

/** Rise per metre along +x and +z; downhill is (-gx, -gz). */
export interface Pente {
  gx: number;
  gz: number;
  steep: number;
}

/** Nodes waiting, the lowest first: a binary heap on their heights. */
class File {
  private noeuds = new Int32Array(FN * FN);
  private taille = 0;
  private h: Float32Array;

  constructor(h: Float32Array) {
    this.h = h;
  }

  ajoute(k: number): void {
    const { noeuds, h } = this;
    let i = this.taille++;
    while (i > 0) {
      const parent = (i - 1) >> 1;
      if (h[noeuds[parent]] <= h[k]) break;
      noeuds[i] = noeuds[parent];
      i = parent;
    }
    noeuds[i] = k;
  }

  /** Number of the lowest node, -1 when none is left. */
  retire(): number {
    if (this.taille === 0) return -1;
    const { noeuds, h } = this;
    const premier = noeuds[0];
    const k = noeuds[--this.taille];
    let i = 0;
    for (let fils = 1; fils < this.taille; fils = 2 * i + 1) {
      if (fils + 1 < this.taille && h[noeuds[fils + 1]] < h[noeuds[fils]]) fils++;
      if (h[noeuds[fils]] >= h[k]) break;
      noeuds[i] = noeuds[fils];
      i = fils;
    }
    noeuds[i] = k;
    return premier;
  }
}

/** Raises the n × n heights in place until every node drains to the border without climbing. */
export function combleCuvettes(h: Float32Array): void {
  const n = FN;
  const vu = new Uint8Array(n * n);
  const file = new File(h);
  const entre = (k: number, plancher: number): void => {
    if (vu[k]) return;
    vu[k] = 1;
    if (h[k] < plancher) h[k] = plancher;
    file.ajoute(k);
  };
  for (let i = 0; i < n; i++) {
    for (const k of [i, (n - 1) * n + i, i * n, i * n + n - 1]) entre(k, -Infinity);
  }
  for (let k = file.retire(); k >= 0; k = file.retire()) {
    const i = k % n;
    if (i > 0) entre(k - 1, h[k]);
    if (i < n - 1) entre(k + 1, h[k]);
    if (k >= n) entre(k - n, h[k]);
    if (k < n * (n - 1)) entre(k + n, h[k]);
  }
}

/** Fills the grid from `hU`. Call it once, when the ground is final. */
export function computeFlowField(): void {
  const h = new Float32Array(FN * FN);
  for (let j = 0; j < FN; j++) {
    for (let i = 0; i < FN; i++) h[j * FN + i] = hU(i / (FN - 1), j / (FN - 1));
  }
  combleCuvettes(h);
  fH = h;
}

/** Height above `minE` without pits. */
export function hFilled(u: number, v: number): number {
  if (!fH) return hU(u, v);
  const fx = (u < 0.001 ? 0.001 : u > 0.999 ? 0.999 : u) * (FN - 1);
  const fy = (v < 0.001 ? 0.001 : v > 0.999 ? 0.999 : v) * (FN - 1);
  const x = Math.floor(fx);
  const y = Math.floor(fy);
  const tx = fx - x;
  const ty = fy - y;
  const k = y * FN + x;
  const haut = fH[k] * (1 - tx) + fH[k + 1] * tx;
  const bas = fH[k + FN] * (1 - tx) + fH[k + FN + 1] * tx;
  return haut * (1 - ty) + bas * ty;
}

/** Slope at a point. Callers in the simulation step hand in their own record. */
export function gradAt(u: number, v: number, pente: Pente = { gx: 0, gz: 0, steep: 0 }): Pente {
  const e = 0.004;
  const base = 2 * e * worldMeters;
  pente.gx = (hFilled(u + e, v) - hFilled(u - e, v)) / base;
  pente.gz = (hFilled(u, v + e) - hFilled(u, v - e)) / base;
  pente.steep = Math.hypot(pente.gx, pente.gz);
  return pente;
}
