// Piste poles knocked over by the sled: each one scores.
import { drapeaux } from '../../commun/drapeaux';
import { LUGE_SEAT_HALFW } from '../../etat/etat-luge';
import { trickAjoute } from '../../ride/figures/chaine-tricks';
import { bougePiquets, creePiquets, frappePiquets, redressePiquets } from './piquets';

/** Radius of a pole in metres. */
export const JAL_R = 0.035;

export const jalons = creePiquets({ bras: 0, couche: JAL_R, tourne: 1, tourneMin: 1.2 });

/** Poles knocked over since the page was loaded, for authors. */
export let jalonsFauches = 0;

/** Each step: what does the sled meet on its way? */
export function jalonsPas(): void {
  const n = frappePiquets(jalons, LUGE_SEAT_HALFW + JAL_R);
  jalonsFauches += n;
  if (n > 0 && drapeaux.ENABLE_PIQUET_POINTS) trickAjoute({ type: 'piquet', n });
}

/** Each image: knocked poles fly, come to rest and stand up again. */
export function majJalons(dt: number): void {
  bougePiquets(jalons, dt);
}

/** Stands every knocked pole up again at once; answers how many. */
export function jalonsRedresse(): number {
  return redressePiquets(jalons);
}
