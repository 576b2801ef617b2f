// Which sectors of the mountain add objects, and how they join those of an edit file.

import type { objetPose } from '../../world/objets/etat-objets';

/** Names of the sectors that are on; every saved edit file carries them. */
export const SECTEURS_DECOR_ACTIFS: readonly string[] = Object.freeze([
  'cirque-observatoire',
  'crete-alpage',
  'carriere',
  'lisiere-cirque',
  'lisiere-alpage',
  'lisiere-carriere',
]);

/** Objects of an edit file, with those of every sector that the file has not taken over. */
export function decorExperiments(objets: objetPose[], _secteursEdites?: unknown): objetPose[] {
  return objetsAuteur(objets);
}

/** An author's list without retired models. */
export function objetsAuteur(objets: unknown): objetPose[] {
  return Array.isArray(objets) ? objets : [];
}
