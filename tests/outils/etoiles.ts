// Rides to the stars with the real simulation steps: each must be within a player's reach.
import { wX, wZ } from '../../commun/coordonnees';
import { etatDescente } from '../../etat/etat-descente';
import { etatJeu } from '../../etat/etat-jeu';
import { PICKUPS } from '../../modes/progres/etoiles-dessin';
import { descend } from './pilote';

/** Metres from the summit at which rides start, and beside the straight way that they try. */
const DEPART_M = 60;
const DETOURS_M = [0, 40, -40, 90, -90, 160, -160, 260, -260];

/** Whether a sled from the summit takes star `i`, by one way or another. The decor must stand. */
export function atteint(i: number): boolean {
  const etoile = PICKUPS[i];
  const [x, z] = [wX(etoile.u), wZ(etoile.v)];
  const r = Math.hypot(x, z);
  const [dx, dz] = [x / r, z / r];
  const vers = (m: number, cote = 0): [number, number] => [dx * m - dz * cote, dz * m + dx * cote];
  // Else nothing is met on the way.
  etatJeu.arriveeOuverte = false;
  // Else a start arch asks whether he wants to be timed.
  etatDescente.chrono = true;
  return DETOURS_M.some((cote) => {
    etoile.collected = false;
    const points = [vers(DEPART_M), vers((DEPART_M + r) / 2, cote), vers(r), vers(r + 8)];
    descend({ points }, 'glisseur');
    return etoile.collected;
  });
}
