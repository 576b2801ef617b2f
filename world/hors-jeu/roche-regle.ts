// Where rock pierces the snow of walls and cliffs, point by point on a grid of heights. Waiting: it
// is for whoever tints a terrain of his own and wants the same cliffs everywhere.
import { clampv, smooth } from '../../commun/calcul';
import { PENTE_MAX_DEG } from '../decor/sapins';

/** Angles in degrees; curvatures in 1/m, above 0 on a ridge and below 0 in a hollow. */
export const reglages = {
  /** Rock begins, and snow has let go. */
  ROCHE_SEUIL_DEG: [60, 70],
  /** Above the steepest ground with trees, rock comes within this. */
  ROCHE_PLANCHER_FONDU: 3,
  /** Curvatures between which a ridge gains degrees, and how many. */
  ROCHE_ARETE: [0.06, 0.13, 30],
  /** Beyond the second value, slopes count as this share steeper. */
  ROCHE_ACCENT: [0.5, 35],
  /** Hollows hold their snow: no rock at the first curvature, all of it at the second. */
  ROCHE_CONCAVE: [-0.012, 0.002],
  /** Lowest cliff in metres, and the fade below. */
  ROCHE_FALAISE_M: [8, 3],
  /** A whole wall is as steep as its top. */
  ROCHE_HERITAGE: false,
  /** Rock needs a slope that is steep before any bonus. */
  ROCHE_STRICT: true,
  /** A hard limit would draw the triangles of the mesh. */
  ROCHE_STRICT_FONDU: 2,
};

/** The most grid cells that `solFalaises` climbs. */
export const ROCHE_PAS_MAX = 24;

export interface Pente {
  penteDeg: number;
  courbure?: number;
  /** Steepness of its wall's top, from `solFalaises`. */
  falTopDeg?: number;
  arete?: boolean;
  accent?: boolean;
}

/** The slope, in degrees, that a point counts as. */
export function rocheAngleEffectif(p: Pente): number {
  const { penteDeg, courbure = 0, falTopDeg = 0, arete = true, accent = true } = p;
  const { ROCHE_ARETE, ROCHE_ACCENT, ROCHE_HERITAGE } = reglages;
  let a = penteDeg;
  if (arete) a += smooth(ROCHE_ARETE[0], ROCHE_ARETE[1], courbure) * ROCHE_ARETE[2];
  if (ROCHE_HERITAGE) a = Math.max(a, falTopDeg);
  return accent ? a + ROCHE_ACCENT[0] * Math.max(0, a - ROCHE_ACCENT[1]) : a;
}

export interface PointRoche extends Pente {
  /** The slope without any bonus, when `penteDeg` has one. */
  penteReelleDeg?: number;
  /** Height of its wall, from `solFalaises`; without it any wall is high enough. */
  falHauteurM?: number;
  /** Lets trees, hollows and low walls keep rock away. */
  plancher?: boolean;
  creux?: boolean;
  hauteur?: boolean;
}

/** Share of rock at a point, 0 to 1. */
export function rochePart(p: PointRoche): number {
  const r = reglages;
  const { penteReelleDeg = p.penteDeg, courbure = 0, falHauteurM } = p;
  const [seuil, nu] = r.ROCHE_SEUIL_DEG;
  const demi = Math.max(1, (nu - seuil) / 2);
  let k = smooth(seuil - demi, seuil + demi, rocheAngleEffectif(p));
  if (p.creux ?? true) k *= smooth(r.ROCHE_CONCAVE[0], r.ROCHE_CONCAVE[1], courbure);
  if (p.plancher ?? true) {
    k *= smooth(PENTE_MAX_DEG, PENTE_MAX_DEG + r.ROCHE_PLANCHER_FONDU, penteReelleDeg);
  }
  if ((p.hauteur ?? true) && falHauteurM !== undefined) {
    const [haut, fondu] = r.ROCHE_FALAISE_M;
    k *= smooth(haut - fondu, haut, falHauteurM);
  }
  // Last, so that no bonus lifts gentle ground over the limit.
  if (r.ROCHE_STRICT) k *= smooth(seuil, seuil + r.ROCHE_STRICT_FONDU, penteReelleDeg);
  return clampv(k, 0, 1);
}

/** Columns and rows to each neighbour. Without the diagonals, slanting walls would end at each step. */
const VOISINS = [
  [-1, 0],
  [1, 0],
  [0, -1],
  [0, 1],
  [-1, -1],
  [1, -1],
  [-1, 1],
  [1, 1],
] as const;

/**
 * Height in metres of the wall that each steep point of a grid belongs to (`h`), and the steepest slope
 * up to its top (`top`); 0 on gentle ground. `pos` and `nrm` hold x, y, z of n points a row.
 * `parois` counts the steep points, `coupees` the climbs that `pasMax` has cut short.
 */
export function solFalaises(
  pos: ArrayLike<number>,
  nrm: ArrayLike<number>,
  n: number,
  seuilDeg = PENTE_MAX_DEG,
  pasMax = ROCHE_PAS_MAX,
) {
  const total = Math.floor(pos.length / 3);
  const h = new Float32Array(total);
  const top = new Float32Array(total);
  let parois = 0;
  let coupees = 0;
  const limite = Math.cos((seuilDeg * Math.PI) / 180);
  const raide = (k: number): boolean => nrm[3 * k + 1] < limite;
  const pente = (k: number): number => (Math.acos(clampv(nrm[3 * k + 1], -1, 1)) * 180) / Math.PI;

  /** The highest neighbour (`sens` 1) or the lowest (-1); the point itself when none lies beyond it. */
  function suivant(k: number, sens: number): number {
    let mieux = k;
    for (const [di, dj] of VOISINS) {
      const i = (k % n) + di;
      const v = k + di + dj * n;
      if (i < 0 || i >= n || v < 0 || v >= total) continue;
      if (sens * (pos[3 * v + 1] - pos[3 * mieux + 1]) > 0) mieux = v;
    }
    return mieux;
  }

  function bout(depart: number, sens: number): number {
    let k = depart;
    for (let pas = 0; pas < pasMax; pas++) {
      const v = suivant(k, sens);
      if (v === k || !raide(v)) return k;
      k = v;
      if (sens > 0) top[depart] = Math.max(top[depart], pente(k));
    }
    coupees++;
    return k;
  }

  for (let k = 0; k < total; k++) {
    if (!raide(k)) continue;
    parois++;
    top[k] = pente(k);
    h[k] = Math.max(0, pos[3 * bout(k, 1) + 1] - pos[3 * bout(k, -1) + 1]);
  }
  return { h, top, parois, coupees };
}
