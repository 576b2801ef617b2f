// Placed kickers and rocks that carry the sled. Both lists stay empty until such objects stand on
// the mountain.

import { indexeSurfaces, type SourceSurfaces, type SurfaceIndex } from './surfaces-portantes';
import type { CarteHauteurs } from './tremplin';

export const _kickList: CarteHauteurs[] = [];
export const _barresList: CarteHauteurs[] = [];
let _kickIndex: SurfaceIndex | null = null;
let _barresIndex: SurfaceIndex | null = null;

export function surfacesKicker(): SourceSurfaces {
  return _kickIndex ?? _kickList;
}

export function surfacesRoche(): SourceSurfaces {
  return _barresIndex ?? _barresList;
}

/** To be called after objects have been placed or seated again. */
export function buildKickerList(): void {
  _kickIndex = indexeSurfaces(_kickList);
  _barresIndex = indexeSurfaces(_barresList);
}
