// Finds what shapes the ground in the authors' mountain file: it is level under each house, heaped up
// behind each kicker, and raised or dug where they sculpted. A workshop of its own, so that the mountain
// isn't baked anew when somebody moves a bench.
import { wX } from '../commun/coordonnees';
import type { objetPose } from '../etat/etat-objets';
import { estBossePumptrack } from '../terrain/formes/pumptrack';
import type { SculptPose } from '../terrain/hauteurs/sculptures';
import { estBatiment } from '../terrain/objets/plats';
import { estTremplin } from '../terrain/objets/tremplin';
import { MAP_FILE } from '../world/objets/fichier-montagne';
import type { Ecris } from './atelier';
import { lisFichierJson } from './contenu';
import { TREMPLINS, type Tremplin } from './receptions';
import { PLATEAU_R } from './relief';

export const FICHIER_OBJETS = `en-ligne/edits/${MAP_FILE}`;
export const MAISONS = '.cache/maisons.json';
export const entrees = [FICHIER_OBJETS];
export const SCULPTES = '.cache/sculptes.json';
export const sorties = [MAISONS, SCULPTES, TREMPLINS];

/** Metres from the summit. */
export type Maison = readonly [x: number, z: number];

interface Montagne {
  objects: objetPose[];
  sculpts?: SculptPose[];
}

const lisMontagne = (): Montagne => lisFichierJson(FICHIER_OBJETS) as Montagne;

/** The placed objects as their file holds them. */
export function lisObjets(): objetPose[] {
  return lisMontagne().objects;
}

const metres = (part: number): number => Math.round(wX(part) * 10) / 10;

/** Kickers and ramps; bumps of the pumptrack throw nobody. */
function tremplinsParmi(objets: readonly objetPose[]): Tremplin[] {
  return objets
    .filter(({ t }) => estTremplin(t) && !estBossePumptrack(t))
    .map(({ u, v, r = 0 }): Tremplin => [metres(u), metres(v), r]);
}

/** Houses below the summit, which is level anyway. */
function maisonsParmi(objets: readonly objetPose[]): Maison[] {
  return objets
    .filter(({ t }) => estBatiment(t))
    .map(({ u, v }): Maison => [metres(u), metres(v)])
    .filter(([x, z]) => Math.hypot(x, z) > PLATEAU_R);
}

export function lisMaisons(): Maison[] {
  return lisFichierJson(MAISONS) as Maison[];
}

export function lisSculptes(): SculptPose[] {
  return lisFichierJson(SCULPTES) as SculptPose[];
}

export function fabrique(ecris: Ecris): void {
  ecris(SCULPTES, `${JSON.stringify(lisMontagne().sculpts ?? [])}\n`);
  ecris(MAISONS, `${JSON.stringify(maisonsParmi(lisObjets()))}\n`);
  ecris(TREMPLINS, `${JSON.stringify(tremplinsParmi(lisObjets()))}\n`);
}
