// Some placed rocks are part of the mountain, and trees grow on them. What stands there stands on what
// one sees of the rock, however steep: that isn't only what carries the sled.
import { wX, wZ } from '../../commun/coordonnees';
import { editObjects } from '../../etat/etat-objets';
import {
  indexeSurfaces,
  porteQuelquePart,
  type SurfaceIndex,
  solSurSurfaces,
} from '../../ride/appuis/surfaces-portantes';
import { carteSurface } from '../../terrain/objets/tremplin';
import { estReliefNaturel } from '../../terrain/rochers/relief-naturel';

let dessus: SurfaceIndex | null = null;

/** Reads these rocks where they stand now. Answers whether there are any, or were until now. */
export function lisRochers(): boolean {
  const avant = porteQuelquePart(dessus);
  const rochers = editObjects.filter(({ type }) => estReliefNaturel(type));
  dessus = indexeSurfaces(
    rochers.flatMap(({ root }) => carteSurface(root, { neigePortante: true, exacte: true }) ?? []),
  );
  return avant || porteQuelquePart(dessus);
}

/** World height of the rock at a map point; below everything where there is none. */
export function hautRocher(u: number, v: number): number {
  return solSurSurfaces(dessus, wX(u), wZ(v), Number.NEGATIVE_INFINITY);
}
