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
import { hDessine } from '../../terrain/dessin/sol-dessine';
import { carteSurface } from '../../terrain/objets/tremplin';
import { estReliefNaturel } from '../../terrain/rochers/relief-naturel';

let dessus: SurfaceIndex | null = null;

const rochers = () => editObjects.filter(({ type }) => estReliefNaturel(type));

/** Whether there are any such rocks, or were when they were last read. */
export function rochersPortent(): boolean {
  return porteQuelquePart(dessus) || rochers().length > 0;
}

/** Reads these rocks where they stand now. */
export function lisRochers(): void {
  dessus = indexeSurfaces(
    rochers().flatMap(
      ({ root }) => carteSurface(root, { neigePortante: true, exacte: true }) ?? [],
    ),
  );
}

/** World height of the rock at a map point; below everything where there is none. */
export function hautRocher(u: number, v: number): number {
  return solSurSurfaces(dessus, wX(u), wZ(v), Number.NEGATIVE_INFINITY);
}

/** World height of what one sees there: the rock, or else the snow. */
export function hautDecor(u: number, v: number): number {
  return Math.max(hDessine(u, v), hautRocher(u, v));
}
