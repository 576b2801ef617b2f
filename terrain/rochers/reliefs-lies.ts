// Mound of ground under each relief rock. It is computed from the rock's pose whenever the
// ground is prepared, so a rock that is moved or removed takes its mound with it.

import { clampv, doux } from '../../commun/calcul';
import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { carreauM } from '../dessin/maillage-terrain';
import { demiBande, largPt, largSeg, type PointPiste, type TracePiste } from '../pistes/pistes';
import { estReliefNaturel } from './relief-naturel';

export const ENABLE_RELIEFS_LIES = true;

/** A placed object in memory or as an edit file stores it. */
export interface ObjetSitue {
  type?: string;
  t?: string;
  u: number;
  v: number;
  scale?: number;
  s?: number;
  rotY?: number;
  r?: number;
}

/** Lengths along the model's own axes, height in metres at scale 1, phase of the edge. */
const PROFILS: Readonly<
  Record<string, readonly [lx: number, lz: number, h: number, seed: number]>
> = {
  'glb:roche-relief-01.glb': [34, 28, 3.6, 0.31],
  'glb:roche-relief-02.glb': [22, 20, 2.2, 0.67],
  'glb:roche-affleurement-01.glb': [72, 48, 5.5, 1.13],
  'glb:roche-eperon-01.glb': [60, 36, 6.0, 1.71],
  'glb:roche-massif-01.glb': [28, 24, 3.0, 2.17],
  'glb:roche-raccord-01.glb': [50, 28, 2.6, 2.73],
  'glb:roche-dorsale-01.glb': [58, 34, 4.8, 3.19],
};

/** Two neighbouring points of a piste. */
export type SegmentPiste = readonly [PointPiste, PointPiste];

/** Piste segments near something, and how far off their bands it stays. */
export interface Degagement {
  pistes: SegmentPiste[];
  retrait: number;
}

/** The mound of one rock. */
export interface AssiseLiee extends Degagement {
  x: number;
  z: number;
  cos: number;
  sin: number;
  hx: number;
  hz: number;
  h: number;
  seed: number;
}

/** One diagonal of a terrain cell: a triangle never reaches from a mound into a piste. */
export function retraitPistes(metres = worldMeters): number {
  return Math.SQRT2 * carreauM(metres);
}

/** Segments whose band comes within `portee` metres of a point. */
export function pistesProches(
  pistes: readonly TracePiste[],
  x: number,
  z: number,
  portee: number,
): SegmentPiste[] {
  const proches: SegmentPiste[] = [];
  for (const trace of pistes) {
    for (let k = 1; k < trace.length; k++) {
      const a = trace[k - 1];
      const b = trace[k];
      const m = portee + Math.max(demiBande(largPt(a)), demiBande(largPt(b)));
      if (x + m < Math.min(a[0], b[0]) || x - m > Math.max(a[0], b[0])) continue;
      if (z + m < Math.min(a[1], b[1]) || z - m > Math.max(a[1], b[1])) continue;
      proches.push([a, b]);
    }
  }
  return proches;
}

/** 0 on a piste and within `retrait` of its band, 1 from 6 m farther on. */
export function partHorsPistes({ pistes, retrait }: Degagement, x: number, z: number): number {
  let part = 1;
  for (const [a, b] of pistes) {
    const dx = b[0] - a[0];
    const dz = b[1] - a[1];
    const l2 = dx * dx + dz * dz;
    const brut = l2 > 0 ? ((x - a[0]) * dx + (z - a[1]) * dz) / l2 : 0;
    const t = clampv(brut, 0, 1);
    const d = Math.hypot(x - a[0] - dx * t, z - a[1] - dz * t) - demiBande(largSeg(a, b, t));
    part = Math.min(part, doux((d - retrait) / 6));
    if (part <= 0) return 0;
  }
  return part;
}

/** Piste traces of the last preparation that was given any. */
let traces: readonly TracePiste[] = [];

function fini(v: unknown, defaut: number): number {
  return typeof v === 'number' && Number.isFinite(v) ? v : defaut;
}

function assise(o: ObjetSitue, metres: number): AssiseLiee | null {
  const type = o.type ?? o.t ?? '';
  if (!estReliefNaturel(type) || !Number.isFinite(o.u + o.v)) return null;
  const echelle = fini(o.scale ?? o.s, 1);
  const s = echelle > 0 ? echelle : 1;
  const cap = fini(o.rotY ?? o.r, 0);
  const [lx, lz, h, seed] = PROFILS[type];
  const hx = Math.max(20, lx * s) / 2;
  const hz = Math.max(20, lz * s) / 2;
  const x = wX(o.u, metres);
  const z = wZ(o.v, metres);
  const retrait = retraitPistes(metres);
  return {
    x,
    z,
    cos: Math.cos(cap),
    sin: Math.sin(cap),
    hx,
    hz,
    h: h * clampv(s, 0.65, 1.5),
    seed,
    retrait,
    pistes: pistesProches(traces, x, z, Math.hypot(hx, hz) + retrait + 8),
  };
}

/** Mounds of the relief rocks among `objets`. Without `pistes` the last ones are kept. */
export function prepareReliefsLies(
  objets: readonly ObjetSitue[],
  metres = worldMeters,
  pistes?: readonly TracePiste[],
): AssiseLiee[] {
  if (pistes) traces = pistes;
  if (!ENABLE_RELIEFS_LIES) return [];
  return objets.map((o) => assise(o, metres)).filter((a) => a !== null);
}

/** Metres that a mound adds at x, z metres from the summit. */
export function reliefLieGain(m: AssiseLiee, x: number, z: number): number {
  const dx = x - m.x;
  const dz = z - m.z;
  const a = dx * m.cos - dz * m.sin;
  const b = dx * m.sin + dz * m.cos;
  // The edge wanders, or the mound would show as an ellipse.
  const bord = 1 + 0.055 * Math.sin(0.23 * a + m.seed) + 0.04 * Math.sin(0.17 * (a + b) - m.seed);
  const q = Math.hypot(a / m.hx, b / m.hz) / bord;
  if (q >= 1) return 0;
  return m.h * (1 - doux((q - 0.22) / 0.78)) * partHorsPistes(m, x, z);
}
