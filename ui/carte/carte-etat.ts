// State that the plan of the mountain and the radar share. Nothing here draws.
import { muet } from '../../commun/muet';
import { etatDescente } from '../../modes/descentes/etat-descente';

export interface PointCarte {
  u: number;
  v: number;
}

const CLE = 'crivane.waypoints';

/** Row selected in the plan's list; cursor that aims the waypoint. */
export const etatCarte = { _carteSel: 0, _wpCur: { u: 0.5, v: 0.5 } as PointCarte };

/** The player's waypoint: none or one. */
export const _wpList: PointCarte[] = litRepere();

/** While a time runs the plan lists destinations, otherwise riddles. */
export function _carteModeCourses(): boolean {
  return etatDescente._chrono || etatDescente._crEnCours >= 0;
}

function litRepere(): PointCarte[] {
  try {
    const lu: unknown = JSON.parse(localStorage.getItem(CLE) ?? '[]');
    if (!Array.isArray(lu)) return [];
    const points = lu
      .filter((p): p is PointCarte => typeof p === 'object' && p !== null)
      .map((p) => ({ u: Number(p.u), v: Number(p.v) }))
      .filter((p) => Number.isFinite(p.u) && Number.isFinite(p.v));
    return points.slice(-1);
  } catch (e) {
    muet(e, 'carte.repere.lecture');
    return [];
  }
}

/** Stores the waypoint; call it after each change of `_wpList`. */
export function _wpSave(): void {
  try {
    localStorage.setItem(CLE, JSON.stringify(_wpList));
  } catch (e) {
    muet(e, 'carte.repere.ecriture');
  }
}
