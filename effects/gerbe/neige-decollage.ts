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

/** `levre`: how hard the sled left the lip, 0 to 1; -1 when none threw it up. */
const traine = duPas({ reste: 0, levre: -1 });

/** Called when the sled leaves the snow. */
export function neigeDecollage(): void {
  traine.levre = -1;
  if (reglages.ENABLE_NEIGE_DECOLLAGE && etatLuge.started) traine.reste = reglages.LACHE_TRAINE;
}

/** Snow of a lip: the flying sled draws it along. Thrown up at once it would be two white balls. */
export function neigeLevre(force: number): void {
  traine.levre = force;
}

function desDeuxPatins(intensite: number, echelle: number, dt: number): void {
  emitSnowSpray(1, intensite, echelle, dt);
  emitSnowSpray(-1, intensite, echelle, dt);
}

/** Called at the start of each simulation step. */
export function neigeVolMaj(dt: number): void {
  if (traine.reste <= 0) return;
  if (!etatLuge.airborne || etatLuge.slide) {
    traine.reste = 0;
    return;
  }
  const part = traine.reste / reglages.LACHE_TRAINE;
  traine.reste = compteS(traine.reste, -1);
  const { levre } = traine;
  if (levre >= 0) desDeuxPatins(0.35 + 0.6 * levre, (0.45 + 0.4 * levre) * part, dt);
  if (poudre.intensite > 0.02) desDeuxPatins(poudre.intensite, poudre.echelle * part, dt);
}
