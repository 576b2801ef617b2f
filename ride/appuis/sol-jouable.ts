// The ground that the sled rides on. Everything that asks where the snow is under the sled asks
// here, so that physics, drawing and camera never disagree.

import { worldMeters, wX, wZ } from '../../commun/coordonnees';
import { etatLuge } from '../../etat/etat-luge';
import { hDessine } from '../../terrain/dessin/sol-dessine';
import { hU } from '../../terrain/hauteurs/elevation';
import { creeAppuisJouables } from './appuis-jouables';
import { surfacesKicker, surfacesRoche } from './tremplins-poses';

export const reglages = {
  /** The sled rides on the snow as drawn: a bump that nobody sees must not throw it up. */
  ENABLE_SOL_JOUABLE_DESSINE: true,
};

/** Height of the snow that the sled rides on. */
export function hJeuU(u: number, v: number): number {
  return reglages.ENABLE_SOL_JOUABLE_DESSINE ? hDessine(u, v) : hU(u, v);
}

const appuis = creeAppuisJouables({
  terrain: hJeuU,
  actif: () => reglages.ENABLE_SOL_JOUABLE_DESSINE,
  metres: worldMeters,
  kickers: surfacesKicker,
  roches: surfacesRoche,
});

const ici = { x: 0, z: 0 };

/**
 * Height that carries the sled: snow, kickers and rocks. `sol` only counts while the ride doesn't
 * follow the drawn snow.
 */
export function solKickU(u: number, v: number, sol?: number, altitude = etatLuge.ry): number {
  const base = reglages.ENABLE_SOL_JOUABLE_DESSINE ? 0 : (sol ?? hU(u, v));
  return appuis.appui(u, v, base, altitude, etatLuge.avantRelief);
}

/** Shape of the ground for gliding and jumps, without kickers. */
export function hGlisseU(u: number, v: number): number {
  ici.x = wX(etatLuge.rx);
  ici.z = wZ(etatLuge.rz);
  return appuis.profil(u, v, etatLuge.ry, ici);
}

/** Height of altitude `y` above what carries the sled, never negative. */
export function hauteurReliefU(u: number, v: number, y: number): number {
  return appuis.hauteur(u, v, y);
}
