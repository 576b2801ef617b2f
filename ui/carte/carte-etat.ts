// State that the plan of the mountain and the radar share. Nothing here draws.
import { etatDescente } from '../../modes/descentes/etat-descente';
import { ecrisJson, lisJson } from '../../modes/progres/stockage';

export interface PointCarte {
  u: number;
  v: number;
}

const CLE = 'crivane.waypoints';

/** Row selected in the plan's list, and the cursor that aims the waypoint. */
export const etatCarte = { _carteSel: 0, _wpCur: { u: 0.5, v: 0.5 } };

/** The player's waypoint: none or one. */
export const _wpList: PointCarte[] = reperesLus(lisJson(CLE));

/** While a time runs the plan lists destinations, otherwise riddles. */
export function _carteModeCourses(): boolean {
  return etatDescente._chrono || etatDescente._crEnCours >= 0;
}

/** The waypoint in whatever the store holds: the last one that has a place. */
export function reperesLus(lu: unknown): PointCarte[] {
  if (!Array.isArray(lu)) return [];
  return lu
    .map((p) => ({ u: Number(p?.u), v: Number(p?.v) }))
    .filter((p) => Number.isFinite(p.u) && Number.isFinite(p.v))
    .slice(-1);
}

/** Stores the waypoint; call it after each change of `_wpList`. */
export function _wpSave(): void {
  ecrisJson(CLE, _wpList);
}
