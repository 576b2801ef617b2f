// No-entry crosses knocked over by the sled. They score nothing.
import { LUGE_SEAT_HALFW } from '../../etat/etat-luge';
import { bougePiquets, creePiquets, frappePiquets, redressePiquets } from './piquets';

/** Half the width of a cross in metres. */
const CRX_RAY = 0.75;
/** Height of the middle of one that lies, as a share of that. */
export const COUCHE_PART = 0.4;

/** Their weight lies far from the middle: the same blow turns them less than a pole. */
export const croix = creePiquets({
  bras: CRX_RAY,
  couche: COUCHE_PART * CRX_RAY,
  tourne: 0.62,
  tourneMin: 0.9,
});

/** Each step: what does the sled meet on its way? */
export function croixPas(): void {
  frappePiquets(croix, LUGE_SEAT_HALFW);
}

/** Each image: knocked crosses fly, come to rest and stand up again. */
export function majCroix(dt: number): void {
  bougePiquets(croix, dt);
}

/** Stands every knocked cross up again at once; answers how many. */
export function croixRedresse(): number {
  return redressePiquets(croix);
}
