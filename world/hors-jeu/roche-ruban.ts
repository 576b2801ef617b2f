// Lip of snow along painted rock: where its edges run, and how the snow is shaped there. Whoever builds
// it sweeps the section along the segments, `d` toward the snow and `y` above the drawn ground, and
// keeps it out of every collision. Waiting: nobody does.
import { clampv } from '../../commun/calcul';
import { worldMeters } from '../../commun/coordonnees';
import { vnoise } from '../../terrain/hauteurs/noise';
import { type CanauxRoche, ROP_N, rochePeinteCanal, rochePeinteEchantillon } from './roche-peinte';

export const reglages = {
  /** Amount of rock at which the snow stops. */
  RUB_SEUIL: 0.45,
  /** Thickness of the snow and width of its bead, in metres. */
  RUB_H: 0.45,
  RUB_LARGE: 3.6,
  /** Share of the thickness that lies in the ground, or a slope would show a gap. */
  RUB_ENFOUI: 0.35,
  /** Both vary by these shares, over so many metres. */
  RUB_BRUIT_H: 0.35,
  RUB_BRUIT_L: 0.25,
  RUB_ONDE_M: 70,
};

/** A piece of edge in map units; the unit normals at its ends point from the rock to the snow. */
export interface SegmentRuban {
  u0: number;
  v0: number;
  u1: number;
  v1: number;
  nu: number;
  nv: number;
  nu1: number;
  nv1: number;
}

/** Corners of a cell in pixels, and its sides by the corners that they join. */
const COINS = [
  [0, 0],
  [1, 0],
  [1, 1],
  [0, 1],
] as const;
const COTES = [
  [0, 1],
  [1, 2],
  [3, 2],
  [0, 3],
] as const;
/**
 * Sides that the edge joins, by the corners that are rock (1, 2, 4, 8). Where two opposite corners are,
 * each is cut off by itself: the snow between them stays joined.
 */
const TRACES: readonly (readonly (readonly [number, number])[])[] = [
  [],
  [[3, 0]],
  [[0, 1]],
  [[3, 1]],
  [[1, 2]],
  [
    [3, 0],
    [1, 2],
  ],
  [[0, 2]],
  [[3, 2]],
  [[2, 3]],
  [[2, 0]],
  [
    [0, 1],
    [2, 3],
  ],
  [[2, 1]],
  [[1, 3]],
  [[1, 0]],
  [[0, 3]],
  [],
];

/** Edges of the painted rock. Neighbours share their ends and the normals there. */
export function rubanSegments(
  seuil = reglages.RUB_SEUIL,
  canal: Pick<CanauxRoche, 'amt' | 'n'> = rochePeinteCanal(),
): SegmentRuban[] {
  const { amt } = canal;
  const N = canal.n || ROP_N;
  const segments: SegmentRuban[] = [];
  if (!amt) return segments;
  const lu = (u: number, v: number): number => rochePeinteEchantillon(amt, N, u, v);

  /** Normal at a place; none where the mask is flat. */
  function normale(u: number, v: number): [number, number] | null {
    const e = 0.75 / N;
    const gu = lu(u + e, v) - lu(u - e, v);
    const gv = lu(u, v + e) - lu(u, v - e);
    const l = Math.hypot(gu, gv);
    return l < 1e-7 ? null : [-gu / l, -gv / l];
  }

  /** Where the edge crosses a side of cell i, j. */
  function croise(i: number, j: number, cote: number): [number, number] {
    const [a, b] = COTES[cote].map((c) => COINS[c]);
    const p = amt![(j + a[1]) * N + i + a[0]] / 255;
    const q = amt![(j + b[1]) * N + i + b[0]] / 255;
    const t = clampv((seuil - p) / (q - p), 0, 1);
    return [(i + a[0] + t * (b[0] - a[0]) + 0.5) / N, (j + a[1] + t * (b[1] - a[1]) + 0.5) / N];
  }

  for (let j = 0; j + 1 < N; j++) {
    for (let i = 0; i + 1 < N; i++) {
      const k = j * N + i;
      const code =
        +(amt[k] / 255 >= seuil) |
        (+(amt[k + 1] / 255 >= seuil) << 1) |
        (+(amt[k + N + 1] / 255 >= seuil) << 2) |
        (+(amt[k + N] / 255 >= seuil) << 3);
      for (const [de, a] of TRACES[code]) {
        const [u0, v0] = croise(i, j, de);
        const [u1, v1] = croise(i, j, a);
        const n0 = normale(u0, v0);
        const n1 = normale(u1, v1);
        if (!n0 || !n1) continue;
        segments.push({ u0, v0, u1, v1, nu: n0[0], nv: n0[1], nu1: n1[0], nv1: n1[1] });
      }
    }
  }
  return segments;
}

/** Section of the lip at a place, in metres, from the snow to the foot of its cut at the rock. */
export function rubanCoupe(u: number, v: number): { d: number; y: number }[] {
  const r = reglages;
  const f = worldMeters / r.RUB_ONDE_M;
  const varie = (part: number, decale: number): number =>
    1 + (vnoise(u * f + decale, v * f + decale * 1.7) - 0.5) * 2 * part;
  const H = r.RUB_H * varie(r.RUB_BRUIT_H, 0);
  const W = r.RUB_LARGE * varie(r.RUB_BRUIT_L, 31.7);
  return [
    { d: W, y: 0 },
    { d: 0.45 * W, y: 0.55 * H },
    { d: 0, y: H },
    { d: 0, y: -r.RUB_ENFOUI * H },
  ];
}
