// A kicker is ridden onto where its deck lies low. All around it else is a wall, square to the kicker
// itself: the grid that its deck is read from has stairs, at which a sled would stop.
import { enCarte, wX, wZ } from '../../commun/coordonnees';
import { etatLuge, LUGE_SEAT_HALFW } from '../../etat/etat-luge';
import type { CarteHauteurs, RailRec } from '../../etat/etat-objets';
import { hauteurSurCarte } from '../../terrain/objets/tremplin';
import { axeLongMonde } from '../appuis/axe-modele';
import { candidates } from '../appuis/surfaces-portantes';
import { surfacesKicker } from '../appuis/tremplins-poses';
import { contactRail } from './contact-rail';
import type { Touche } from './formes-chocs';

/** A deck that lies no higher above the sled than this takes it up. */
const MARCHE_M = 0.65;
/** Room between a wall and the middle of the sled: so far the grid of a turned deck reaches beyond its edge. */
const PLACE_M = LUGE_SEAT_HALFW + 0.2;
/** Nobody gets farther than this into a wall: who is there has dropped in from above. */
const DEDANS_M = 1.5;

/** What a kicker covers of the map: its middle in metres, and its size along the ride and across. */
interface Contour extends Pick<RailRec, 'cap' | 'demiLong' | 'demiLargeur'> {
  x: number;
  z: number;
}

/** Measured once. */
const contours = new WeakMap<CarteHauteurs, Contour | null>();

function mesure({ rec }: CarteHauteurs): Contour | null {
  const axe = rec ? axeLongMonde(rec.root) : null;
  if (!axe) return null;
  const { x, z, hx, hz, long, larg } = axe;
  // Planks that lie across have their corners there.
  return long > larg
    ? { x, z, cap: Math.atan2(hx, hz), demiLong: long / 2, demiLargeur: larg / 2 }
    : { x, z, cap: Math.atan2(-hz, hx), demiLong: larg / 2, demiLargeur: long / 2 };
}

function contourDe(K: CarteHauteurs): Contour | null {
  let contour = contours.get(K);
  if (contour === undefined) {
    contour = mesure(K);
    contours.set(K, contour);
  }
  return contour;
}

/** Does the sled, on its way from the last step's place to u, v, run into the side or the back of a kicker? */
export function toucheFlanc(u: number, v: number): Touche | null {
  const { prevU, prevV } = etatLuge;
  const x = wX(u);
  const z = wZ(v);
  for (const K of candidates(surfacesKicker(), x, z)) {
    const touche = flanc(K, wX(prevU), wZ(prevV), x, z);
    if (touche) return touche;
  }
  return null;
}

function flanc(K: CarteHauteurs, x0: number, z0: number, x: number, z: number): Touche | null {
  const haut = etatLuge.ry + MARCHE_M;
  // Who was over the deck rides on it, or flies.
  if (!K.rec || K.hMax <= haut || !Number.isNaN(hauteurSurCarte(K, x0, z0))) return null;
  const C = contourDe(K);
  const c = C && contactRail(C, x0 - C.x, z0 - C.z, x - C.x, z - C.z, PLACE_M);
  if (!c) return null;
  const sort = (x - x0) * c.nx + (z - z0) * c.nz >= 0;
  const tombe = Math.hypot(C.x + c.x - x, C.z + c.z - z) > DEDANS_M;
  // Its middle is as high as its sides. Behind the lip there is no deck: that is a wall, too.
  const bas = hauteurSurCarte(K, C.x + c.hx, C.z + c.hz) <= haut;
  // All of these may ride on, but not to where a high deck would lift them.
  if ((sort || tombe || bas) && !(hauteurSurCarte(K, x, z) > haut)) return null;
  const { u, v } = K.rec;
  return {
    ...{ u, v, rad: LUGE_SEAT_HALFW, son: 'rocher', paroi: true },
    out: { u: enCarte(C.x + c.x), v: enCarte(C.z + c.z) },
    n: { x: c.nx, z: c.nz },
  };
}
