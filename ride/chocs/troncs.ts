// Logs and lookout towers: which placed models they are.
import { genre } from '../../terrain/objets/genres';

/** The logs' model, under `assets/models/custom/`. */
export const TRONC_FILE = 'tronc.glb';

export function estTronc(type: unknown): boolean {
  return genre(type).tronc === true;
}

export function estTour(type: unknown): boolean {
  return genre(type).tour === true;
}
