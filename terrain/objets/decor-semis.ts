// Seeded draw of trees and stones: the same mountain at every start. The order of the draws is
// part of the result, one draw more or less moves every later tree.
import { lerpv } from '../../commun/calcul';
import { featuresAt } from '../formes/terrain-features';
import { corridorFactor, POST_AXES } from '../formes/versants';
import { creeTirage } from '../hauteurs/noise';

/** A spot for one piece of decor. `h` is the height in metres to which its model is scaled. */
export interface placement {
  u: number;
  v: number;
  h: number;
  rotY: number;
  tilt?: number;
  /** Metres deeper in the snow than its kind. */
  sink?: number;
}

export interface Semis {
  count: number;
  minH: number;
  maxH: number;
  seed: number;
  /** Ring that is seeded, as shares of the distance from summit to foot. */
  rMin?: number | null;
  rMax?: number | null;
  /** Keep one in `offMod` of the candidates that stand high and off the axes. */
  thin?: boolean;
  offMod?: number | null;
  /** Gather the candidates of the axes into islands. */
  dblAxis?: boolean;
  /** Leave the axes free in the end. */
  noAxis?: boolean;
  /** Make the forest thicker low on the mountain. */
  basBoost?: boolean;
}

export const SEMIS_SAPINS: Semis = {
  count: 12000,
  minH: 4,
  maxH: 7,
  seed: 7,
  rMin: 0.05,
  rMax: 0.94,
  thin: true,
  dblAxis: true,
  noAxis: true,
  offMod: 1,
  basBoost: true,
};

export const SEMIS_PIERRES: Semis = {
  count: 2200,
  minH: 1.4,
  maxH: 3,
  seed: 909,
  thin: true,
  noAxis: true,
};

/** Below this height in metres a spot counts as low. */
export const SAPINS_BAS_ALT = 200;
/** Trees that stand for one low tree. */
export const SAPINS_BAS_MULT = 4;

const BOSSE_M = 0.8;

function fraction(x: number): number {
  return x - Math.floor(x);
}

interface Centre {
  u: number;
  v: number;
}
let iles: Centre[] | null = null;

/** Centres of the islands of trees, which zigzag down each axis. */
export function axisIslandCenters(): readonly Centre[] {
  if (iles) return iles;
  const alea = creeTirage(4242);
  iles = [];
  for (const axe of POST_AXES) {
    const dx = Math.cos(axe);
    const dz = Math.sin(axe);
    for (let c = 0; c < 72; c++) {
      const r = 0.05 + (c / 71) * 0.85 + (alea() - 0.5) * 0.04;
      const cote = (0.015 + alea() * 0.03) * (c % 2 ? 1 : -1);
      iles.push({ u: 0.5 + (dx * r - dz * cote) / 2, v: 0.5 + (dz * r + dx * cote) / 2 });
    }
  }
  return iles;
}

function ileLaPlusProche(u: number, v: number): Centre {
  let meilleure = Number.POSITIVE_INFINITY;
  let ile: Centre = { u, v };
  for (const c of axisIslandCenters()) {
    const d = (c.u - u) ** 2 + (c.v - v) ** 2;
    if (d < meilleure) {
      meilleure = d;
      ile = c;
    }
  }
  return ile;
}

/** Copy k of low tree i: drawn from a hash, so that it moves no other tree. */
function copieBasse(p: placement, i: number, k: number): placement {
  const f1 = fraction(Math.sin(i * 12.9898 + k * 78.233) * 43758.5453);
  const f2 = fraction(Math.sin(i * 39.346 + k * 11.135) * 24634.633);
  const a = f1 * 6.283185;
  const d = Math.sqrt(f2) * 0.0024;
  return { u: p.u + Math.cos(a) * d, v: p.v + Math.sin(a) * d, h: p.h, rotY: p.rotY + f1 * 2 };
}

/** Draws the candidates of one kind of decor; `hAt` is the height of the ground in metres. */
export function genPlacements(o: Semis, hAt?: (u: number, v: number) => number): placement[] {
  const rMin = o.rMin ?? 0.13;
  const rMax = o.rMax ?? 0.87;
  const modulo = o.offMod || (o.dblAxis ? 2 : 6);
  const alea = creeTirage(o.seed);
  const liste: placement[] = [];

  for (let i = 0; i < o.count; i++) {
    const a = alea() * 2 * Math.PI;
    const r = lerpv(rMin, rMax, alea());
    let u = 0.5 + (Math.cos(a) * r) / 2;
    let v = 0.5 + (Math.sin(a) * r) / 2;
    const h = lerpv(o.minH, o.maxH, alea());
    const rotY = alea() * 2 * Math.PI;
    const surAxe = corridorFactor(u, v) >= 0.5;
    const bas = hAt !== undefined && hAt(u, v) < SAPINS_BAS_ALT;
    if (o.thin && i % modulo && !surAxe && !bas) continue;

    const enIle = o.dblAxis && surAxe;
    if (enIle) {
      const ile = ileLaPlusProche(u, v);
      const a2 = alea() * 6.283;
      const d2 = Math.sqrt(alea()) * 0.0008;
      u = ile.u + Math.cos(a2) * d2;
      v = ile.v + Math.sin(a2) * d2;
      if (featuresAt(u, v) > BOSSE_M) continue;
    }
    const p: placement = { u, v, h, rotY };
    liste.push(p);
    if (o.basBoost && bas && !surAxe) {
      for (let k = 1; k < SAPINS_BAS_MULT; k++) liste.push(copieBasse(p, i, k));
    }
    if (enIle) {
      const q = alea();
      const offre = (du: number, dv: number) => {
        if (featuresAt(u + du, v + dv) > BOSSE_M) return;
        liste.push({ u: u + du, v: v + dv, h, rotY: rotY + 1.2 });
      };
      if (q < 0.7) offre(0.0016, 0.0016);
      if (q < 0.4) offre(-0.0015, 0.0019);
    }
  }
  return o.noAxis ? liste.filter((p) => corridorFactor(p.u, p.v) < 0.5) : liste;
}
