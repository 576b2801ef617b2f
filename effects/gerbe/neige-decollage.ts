// Dust that trails after a take-off: the veil of the glide goes on for a moment, thinner and
// thinner, so that it stretches from the lip to the flying sled.
import { duPas } from '../../commun/essai';
import { compteS, etatLuge } from '../../etat/etat-luge';
import { poudre } from './gerbe-emission';
import { emitSnowSpray } from './gerbe-jeu';

export const reglages = {
  ENABLE_NEIGE_DECOLLAGE: true,
  /** Seconds for which the dust trails. */
  LACHE_TRAINE: 0.55,
};

const traine = duPas({ reste: 0 });

/** Called when the sled leaves the snow. */
export function _neigeDecollage(): void {
  if (reglages.ENABLE_NEIGE_DECOLLAGE && etatLuge.started) traine.reste = reglages.LACHE_TRAINE;
}

/** Called at the start of each simulation step. */
export function _neigeVolMaj(dt: number): void {
  if (traine.reste <= 0) return;
  if (!etatLuge.airborne || etatLuge._slide) {
    traine.reste = 0;
    return;
  }
  const echelle = (poudre.echelle * traine.reste) / reglages.LACHE_TRAINE;
  traine.reste = compteS(traine.reste, -1);
  if (poudre.intensite <= 0.02) return;
  emitSnowSpray(1, poudre.intensite, echelle, dt);
  emitSnowSpray(-1, poudre.intensite, echelle, dt);
}
