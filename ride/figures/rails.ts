// Every bar and roof ridge that the sled can slide on. All who ask for rails ask this list, never
// the scene.

import { enCarte, wX, wZ } from '../../commun/coordonnees';
import type { RailRec, recObjet } from '../../etat/etat-objets';
import { hU } from '../../terrain/hauteurs/elevation';
import { carteSurface, hauteurSurCarte } from '../../terrain/objets/tremplin';
import { axeLongMonde } from '../appuis/axe-modele';
import { solSurSurfaces } from '../appuis/surfaces-portantes';
import { surfacesRoche } from '../appuis/tremplins-poses';
import { type GrilleRails, viseeGrilleRange } from './slide';

export const RAILS: RailRec[] = [];
/** The same by cells. */
export let railsGrille: GrilleRails = new Map();

export const reglages = {
  /** Off, no rail exists for anyone. */
  ENABLE_SLIDE: true,
  /** A flick on a rail leaves it upwards, steering turns the way out by this many degrees. */
  ENABLE_SLIDE_OLLIE: true,
  ENABLE_SORTIE_RAIL_LATERALE: true,
  SORTIE_RAIL_LATERALE_DEG: 8,
  /** The right stick gives a stance on rails taken along. */
  ENABLE_GRIND_POSTURES: true,
  /** Seconds in which the sled comes from where it met the rail onto it. */
  SLIDE_POSE_TAU: 0.13,
  /** A rail is boarded from the air, or this many seconds after a landing; never by rolling on. */
  ENABLE_SLIDE_AIR: true,
  SLIDE_COYOTE: 0.25,
  /** In flight, the sled is drawn a little toward a rail that it would miss narrowly. */
  ENABLE_VISEE_RAIL: true,
};

/** World height of the top of a rail at a map point; null beside it. */
export function railDessus({ dessus }: RailRec, u: number, v: number): number | null {
  if (typeof dessus === 'number') return dessus;
  const y = hauteurSurCarte(dessus, wX(u), wZ(v));
  return Number.isNaN(y) ? null : y;
}

/** Does a rock lie over the top of a rail there? It can't be ridden then. */
export function railCouvert(u: number, v: number, dessus: number): boolean {
  return solSurSurfaces(surfacesRoche(), wX(u), wZ(v), Number.NEGATIVE_INFINITY) > dessus + 0.05;
}

/** Adds a rail whose middle stands at x, z in metres. */
export function ajouteRail(x: number, z: number, rail: Omit<RailRec, 'u' | 'v' | 'haut'>): void {
  const u = enCarte(x);
  const v = enCarte(z);
  const R: RailRec = { ...rail, u, v, haut: 0.1 };
  R.haut = Math.max(R.haut, (railDessus(R, u, v) ?? 0) - hU(u, v));
  RAILS.push(R);
  railsGrille = viseeGrilleRange(RAILS);
}

/** Takes in a placed rail that stands in its last place. */
export function railEnregistre(rec: recObjet): void {
  if (!reglages.ENABLE_SLIDE) return;
  const axe = axeLongMonde(rec.root);
  const dessus = carteSurface(rec.root, { neigePortante: true, exacte: true });
  if (!axe || !dessus) {
    console.warn('[slide] axe du rail non mesurable :', rec.type);
    return;
  }
  ajouteRail(axe.x, axe.z, {
    rec,
    cap: Math.atan2(axe.hx, axe.hz),
    demiLong: Math.max(0.5, axe.long / 2),
    demiLargeur: Math.max(0.05, axe.larg / 2),
    dessus,
  });
}
