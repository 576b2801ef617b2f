// Finds the houses among the placed objects: the ground is level under each. A workshop of its own, so
// that the mountain isn't baked anew when somebody moves a bench.
import { worldMeters } from '../commun/coordonnees';
import type { objetPose } from '../world/objets/etat-objets';
import { MAP_FILE } from '../world/objets/fichier-montagne';
import { estBatiment } from '../world/objets/plats';
import type { Ecris } from './atelier';
import { lisFichierJson } from './contenu';
import { PLATEAU_R } from './relief';

export const FICHIER_OBJETS = `en-ligne/edits/${MAP_FILE}`;
export const MAISONS = '.cache/maisons.json';
export const entrees = [FICHIER_OBJETS];
export const sorties = [MAISONS];

/** Metres from the summit. */
export type Maison = readonly [x: number, z: number];

/** The placed objects as their file holds them. */
export function lisObjets(): objetPose[] {
  return (lisFichierJson(FICHIER_OBJETS) as { objects: objetPose[] }).objects;
}

/** Houses below the summit, which is level anyway. */
export function maisonsParmi(objets: readonly objetPose[]): Maison[] {
  const metres = (part: number): number => Math.round((part - 0.5) * worldMeters * 10) / 10;
  return objets
    .filter(({ t }) => estBatiment(t))
    .map(({ u, v }): Maison => [metres(u), metres(v)])
    .filter(([x, z]) => Math.hypot(x, z) > PLATEAU_R);
}

export function lisMaisons(): Maison[] {
  return lisFichierJson(MAISONS) as Maison[];
}

export function fabrique(ecris: Ecris): void {
  ecris(MAISONS, `${JSON.stringify(maisonsParmi(lisObjets()))}\n`);
}
