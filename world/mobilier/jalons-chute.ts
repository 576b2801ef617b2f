// Piste poles knocked over by the sled: each one scores.
import { wX, wZ } from '../../commun/coordonnees';
import { drapeaux } from '../../commun/drapeaux';
import { _trickAjoute } from '../../ride/figures/chaine-tricks';
import { etatLuge, LUGE_SEAT_HALFW, VITESSE_MS } from '../../ride/glisse/etat-luge';
import { bougePiquets, creePiquets, frappePiquets, redressePiquets } from './piquets';

/** Radius of a pole in metres. */
export const JAL_R = 0.035;

export const jalons = creePiquets({ bras: 0, couche: JAL_R, tourne: 1, tourneMin: 1.2 });

/** Knocks over the poles on a way in metres; answers how many. */
export function jalonsChoc(
  x0: number,
  z0: number,
  x1: number,
  z1: number,
  hauteur: number,
  vitesse: number,
): number {
  return frappePiquets(jalons, x0, z0, x1, z1, hauteur, vitesse, LUGE_SEAT_HALFW + JAL_R);
}

/** Each step: what does the sled meet on its way? */
export function jalonsPas(): void {
  const { _prevU, _prevV, rx, rz, ry, s } = etatLuge;
  const vitesse = Math.abs(s) * VITESSE_MS;
  const n = jalonsChoc(wX(_prevU), wZ(_prevV), wX(rx), wZ(rz), ry, vitesse);
  if (n > 0 && drapeaux.ENABLE_PIQUET_POINTS) _trickAjoute({ type: 'piquet', n });
}

/** Each image: knocked poles fly, come to rest and stand up again. */
export function majJalons(dt: number): void {
  bougePiquets(jalons, dt);
}

/** Stands every knocked pole up again at once; answers how many. */
export function jalonsRedresse(): number {
  return redressePiquets(jalons);
}
