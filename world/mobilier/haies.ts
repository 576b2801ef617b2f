// Bands of the pistes and erased zones: what all that stands along the edges must ask.
import { distanceAuxTraces } from '../../terrain/pistes/distance';
import { demiBande, largPt, type PointPiste, type TracePiste } from '../../terrain/pistes/pistes';

/** Height of every hedge in metres. */
export const FENCE_H = 1.5625;

/** A disc in metres that keeps things away, or lets them stand again where its radius is below 0. */
export type ZoneGomme = [x: number, z: number, rayon: number];

/** For each piste: metres from a point to its band, below 0 inside. */
export type IndexBandes = ((x: number, z: number) => number)[];

export function grilleBandes(pistes: readonly TracePiste[]): IndexBandes {
  return pistes.map((trace) => {
    const bande = trace.map((q): PointPiste => [q[0], q[1], 2 * demiBande(largPt(q))]);
    return distanceAuxTraces([bande], 1);
  });
}

/** Whether a point lies in the band of a piste other than number `soi`. */
export function dansUneAutreBande(index: IndexBandes, x: number, z: number, soi: number): boolean {
  return index.some((distance, pi) => pi !== soi && distance(x, z) < 0);
}

/** The discs of an eraser file; null when it holds none that can be read. */
export function zonesLues(lu: unknown): ZoneGomme[] | null {
  if (!Array.isArray(lu)) return null;
  const zones = lu.filter((z) => Array.isArray(z) && z.length === 3 && z.every(Number.isFinite));
  return zones.length || !lu.length ? zones : null;
}

/** Whether a point is erased: the last disc that holds it decides, like a brush. */
export function gommee(zones: readonly ZoneGomme[], x: number, z: number): boolean {
  const derniere = zones.findLast(([zx, zz, r]) => (x - zx) ** 2 + (z - zz) ** 2 < r * r);
  return derniere !== undefined && derniere[2] > 0;
}
