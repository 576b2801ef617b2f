// The sled flies on from the end of a kicker or the edge of a rock that carried it.

import { wX, wZ } from '../../commun/coordonnees';
import { lugeEcrite } from '../../etat/etat-luge';
import { hJeuU, solKickU } from '../appuis/sol-jouable';
import { departSurface, porteQuelquePart } from '../appuis/surfaces-portantes';
import { surfacesKicker, surfacesRoche } from '../appuis/tremplins-poses';
import { envol } from './pas-vertical';
import { VGRAV } from './vol';

/** Looks along the path of this step. */
export function sortieAppui(): void {
  const e = lugeEcrite;
  if (e.airborne || e.slide) return;
  const kickers = surfacesKicker();
  const roches = surfacesRoche();
  if (!porteQuelquePart(kickers) && !porteQuelquePart(roches)) return;
  const x0 = wX(e.prevU);
  const z0 = wZ(e.prevV);
  const x = wX(e.rx);
  const z = wZ(e.rz);
  const avant = hJeuU(e.prevU, e.prevV);
  const sol = solKickU(e.rx, e.rz);
  const depart =
    departSurface(roches, x0, z0, x, z, e.ry, avant, sol, VGRAV) ??
    departSurface(kickers, x0, z0, x, z, e.ry, avant, sol, VGRAV);
  if (!depart) return;
  e.ry = depart.y;
  envol(depart.vy, Math.sin(e.tyaw), Math.cos(e.tyaw), 'SORTIE');
}
