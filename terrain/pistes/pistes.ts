// What a piste is: a list of axis points with their widths, the soft edge beside the groomed
// snow, its name and its colour. Every reader of a width or an edge asks here.

import { clampv, lerpv } from '../../commun/calcul';
import { surTerre } from '../dessin/maillage-terrain';

/** Name and colour travel with the trace, on its first point. */
export interface MetaPiste {
  nom: string;
  couleur: string;
}

/** x and z in metres from the summit, width of the groomed snow, and the record of a first point. */
export type PointPiste = [x: number, z: number, largeur?: number, meta?: MetaPiste];
export type TracePiste = PointPiste[];

/** Width of a point that has none. */
export const PISTE_LARG_REF = 44;
export const PISTE_LARG_MIN = 4;
export const PISTE_LARG_MAX = 160;
/** Soft edge of a piste that is 32 m wide or wider. */
export const PISTE_BORD = 16;
/** In order of difficulty. */
export const PISTE_COULEURS = ['vert', 'bleu', 'rouge', 'noir'] as const;

/** The usable traces of what a file holds: whatever isn't a list of points is left out. */
export function tracesLues(lu: unknown): TracePiste[] {
  if (!Array.isArray(lu)) return [];
  const point = (q: unknown): boolean => Array.isArray(q) && surTerre(q[0], q[1]);
  return lu.filter((trace) => Array.isArray(trace) && trace.length > 0 && trace.every(point));
}

export function largPt(q: PointPiste | undefined): number {
  const w = q?.[2];
  return typeof w === 'number' && w > 0 && w < Infinity ? w : PISTE_LARG_REF;
}

/** Width at share t of the way from a to b. */
export function largSeg(a: PointPiste, b: PointPiste, t: number): number {
  const s = clampv(t, 0, 1);
  return lerpv(largPt(a), largPt(b), s);
}

/** How much farther out the groomed edge lies than that of a piste of reference width. */
export function ecartRef(w: number): number {
  return (w - PISTE_LARG_REF) / 2;
}

/** Width of the soft edge outside the groomed snow. */
export function bordLocal(w: number): number {
  return clampv(w / 2, 1, PISTE_BORD);
}

/** From the axis to the outer limit of the soft edge. */
export function demiBande(w: number): number {
  return w / 2 + bordLocal(w);
}

/** Width of the piste whose half band is `demi`. */
export function largDepuisDemiBande(demi: number): number {
  const w = demi <= 2 * PISTE_BORD ? demi : 2 * (demi - PISTE_BORD);
  return clampv(w, PISTE_LARG_MIN, PISTE_LARG_MAX);
}

/** Greatest width of all, never below the reference: the reach of a search around traces. */
export function largMax(pistes: readonly TracePiste[] | null | undefined): number {
  let max = PISTE_LARG_REF;
  for (const trace of pistes ?? []) for (const q of trace) max = Math.max(max, largPt(q));
  return max;
}

/** Unit normal of side +1 at point i. */
export function normalePt(pts: readonly PointPiste[], i: number): [number, number] {
  const a = pts[Math.max(0, i - 1)];
  const b = pts[Math.min(pts.length - 1, i + 1)];
  const dx = b[0] - a[0];
  const dz = b[1] - a[1];
  const l = Math.hypot(dx, dz) || 1;
  return [-dz / l, dx / l];
}

/** Outer limit of the band on one side (+1 or -1), one point for each of the trace. */
export function bordBande(pts: readonly PointPiste[], cote: number): [number, number][] {
  return pts.map((q, i) => {
    const [nx, nz] = normalePt(pts, i);
    const d = demiBande(largPt(q)) * cote;
    return [q[0] + nx * d, q[1] + nz * d];
  });
}

export function metaPiste(trace: TracePiste | null | undefined): MetaPiste | null {
  const meta: unknown = trace?.[0]?.[3];
  return typeof meta === 'object' && meta !== null ? (meta as MetaPiste) : null;
}

export function nomPiste(trace: TracePiste | null | undefined): string {
  return String(metaPiste(trace)?.nom || '');
}

function couleurConnue(couleur: unknown): string {
  return PISTE_COULEURS.find((c) => c === couleur) ?? '';
}

export function couleurPiste(trace: TracePiste | null | undefined): string {
  return couleurConnue(metaPiste(trace)?.couleur);
}

/** Whether markers, poles and cannons stand along it: they show both name and colour. */
export function pisteBalisee(trace: TracePiste | null | undefined): boolean {
  return nomPiste(trace) !== '' && couleurPiste(trace) !== '';
}

/** Writes or clears (null) the record of a trace, in place. */
export function poseMetaPiste(trace: TracePiste, meta: Partial<MetaPiste> | null): TracePiste {
  const premier = trace?.[0];
  if (!premier) return trace;
  // A record left in the middle would come back when the trace is cut there.
  for (const q of trace) if (q.length > 3) q.length = 3;
  if (!meta?.nom && !meta?.couleur) return trace;
  premier[2] ??= PISTE_LARG_REF;
  premier[3] = { nom: String(meta.nom || ''), couleur: couleurConnue(meta.couleur) };
  return trace;
}

/** Gives `dst` the name and colour of `src`. */
export function copieMetaPiste(src: TracePiste, dst: TracePiste): TracePiste {
  return poseMetaPiste(dst, metaPiste(src));
}
