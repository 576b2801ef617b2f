// Logs and lookout towers: which placed models they are.

/** The logs' model, under `assets/models/custom/`. */
export const TRONC_FILE = 'tronc.glb';

export function estTronc(type: unknown): boolean {
  return type === `glb:${TRONC_FILE}`;
}

export function estTour(type: unknown): boolean {
  return type === 'glb:tour.glb';
}
