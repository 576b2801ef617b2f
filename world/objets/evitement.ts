// The room that each placed object keeps free of seeded decor.
import { worldMeters } from '../../commun/coordonnees';
import type { objetEvite } from '../../etat/etat-objets';
import { type Genre, genre } from '../../terrain/objets/genres';

/** Radius of a trunk in metres: a tree this near would brush the object. */
export const EVITE_PAD_M = 1.7;

/**
 * Radius in metres by name or kind: a share of the scale, plus a fixed part. The first match counts.
 */
const RAYONS: readonly [quoi: RegExp | keyof Genre, parEchelle: number, fixe: number][] = [
  [/^glb:roche-relief-01\.glb$/, 12.6, 0],
  [/^glb:roche-relief-02\.glb$/, 4.5, 0],
  [/^glb:roche-affleurement-01\.glb$/, 34.2, 0],
  [/^glb:roche-eperon-01\.glb$/, 24, 0],
  [/^glb:roche-massif-01\.glb$/, 8.7, 0],
  [/^glb:roche-raccord-01\.glb$/, 25, 0],
  [/^glb:roche-dorsale-01\.glb$/, 28.5, 0],
  [/^glb:roche\.glb$/, 0, 6.5],
  [/Carriere-paroi/, 0, 19],
  ['batiment', 0, 6.5],
  [/Grand-rocher/i, 8, 0],
  [/Rocks-neige/i, 0.7, 0.5],
  // An arch must be seen, and aimed at, from afar.
  [/arche-depart/i, 0.113, 36],
  ['pierre', 0, 2.3],
  ['statue', 0, 2.3],
  [/haie|hedge|Mur|wall|shed|niche|tonneau|banc/i, 0, 1.2],
];

export function rayonEvitementM(type: string, echelle?: number): number {
  const s = typeof echelle === 'number' && echelle > 0 ? echelle : 1;
  const [, parEchelle, fixe] = RAYONS.find(([quoi]) =>
    typeof quoi === 'string' ? genre(type)[quoi] : quoi.test(type),
  ) ?? [null, 0, 1];
  return parEchelle * s + fixe;
}

/** Whether a map point lies within `padM` metres of the room of a placed object. */
export function presDunPose(
  objets: readonly objetEvite[],
  u: number,
  v: number,
  padM: number,
): boolean {
  const pad = padM / worldMeters;
  return objets.some((o) => (u - o.u) ** 2 + (v - o.v) ** 2 < (o.rayon + pad) ** 2);
}
