// No-entry crosses knocked over by the sled. They score nothing.
import { wX, wZ } from '../../commun/coordonnees';
import { etatLuge, LUGE_SEAT_HALFW, VITESSE_MS } from '../../ride/glisse/etat-luge';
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

/** Knocks over the crosses on a way in metres; answers how many. */
export function croixChoc(
  x0: number,
  z0: number,
  x1: number,
  z1: number,
  hauteur: number,
  vitesse: number,
): number {
  return frappePiquets(croix, x0, z0, x1, z1, hauteur, vitesse, LUGE_SEAT_HALFW);
}

/** Each step: what does the sled meet on its way? */
export function croixPas(): void {
  const { _prevU, _prevV, rx, rz, ry, s } = etatLuge;
  croixChoc(wX(_prevU), wZ(_prevV), wX(rx), wZ(rz), ry, Math.abs(s) * VITESSE_MS);
}

/** Each image: knocked crosses fly, come to rest and stand up again. */
export function majCroix(dt: number): void {
  bougePiquets(croix, dt);
}

/** Stands every knocked cross up again at once; answers how many. */
export function croixRedresse(): number {
  return redressePiquets(croix);
}
