// Placed kickers and rocks that carry the sled.

import { type CarteHauteurs, editObjects } from '../../etat/etat-objets';
import { carteTremplin, estTremplin } from '../../terrain/objets/tremplin';
import { carteSurfaceRoche, estRochePortante } from '../../terrain/rochers/barres-rocheuses';
import { estRocheRelief } from '../../terrain/rochers/relief-naturel';
import { collisionRocheRelief } from '../../terrain/rochers/roche-relief';
import { indexeSurfaces, type SourceSurfaces, type SurfaceIndex } from './surfaces-portantes';

export const kickList: CarteHauteurs[] = [];
export const barresList: CarteHauteurs[] = [];
let _kickIndex: SurfaceIndex | null = null;
let _barresIndex: SurfaceIndex | null = null;

export function surfacesKicker(): SourceSurfaces {
  return _kickIndex ?? kickList;
}

export function surfacesRoche(): SourceSurfaces {
  return _barresIndex ?? barresList;
}

/** Sorts both lists by place. To be called after a change of either. */
export function indexeAppuis(): void {
  _kickIndex = indexeSurfaces(kickList);
  _barresIndex = indexeSurfaces(barresList);
}

/** Reads the surfaces of all placed objects anew. To be called when they stand in their places. */
export function buildKickerList(): void {
  kickList.length = 0;
  barresList.length = 0;
  for (const rec of editObjects) {
    const { root, type } = rec;
    const tremplin = estTremplin(type);
    if (!tremplin && !estRochePortante(type)) continue;
    const carte = tremplin ? carteTremplin(root) : carteSurfaceRoche(root, type);
    if (!tremplin) rec.obstacleSurface = carte;
    if (estRocheRelief(type)) rec.reliefCollision = collisionRocheRelief(root);
    if (carte) (tremplin ? kickList : barresList).push(Object.assign(carte, { rec }));
    else console.warn('[appuis] surface vide', type);
  }
  indexeAppuis();
}
