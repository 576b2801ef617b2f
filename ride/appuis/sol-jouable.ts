// The ground that the sled rides on. Everything that asks where the snow is under the sled asks
// here, so that physics, drawing and camera never disagree.

import { _hDessine } from '../../terrain/dessin/sol-dessine';
import { etatLuge } from '../glisse/etat-luge';

/** Height of the snow as drawn. */
export function hJeuU(u: number, v: number): number {
  return _hDessine(u, v);
}

/** Height that carries the sled: snow, kickers and rocks. */
export function solKickU(u: number, v: number, _sol?: number, _altitude = etatLuge.ry): number {
  return hJeuU(u, v);
}

/** Shape of the ground for gliding and jumps: without kickers, which would read as walls. */
export function hGlisseU(u: number, v: number): number {
  return hJeuU(u, v);
}

/** Height of altitude `y` above what carries the sled, never negative. */
export function hauteurReliefU(u: number, v: number, y: number): number {
  return Math.max(0, y - hJeuU(u, v));
}
