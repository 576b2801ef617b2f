// Garments that move with the ride: pompom, bag, mittens.
import type { Object3D } from 'three';

/** Neutral: they hang still. */
export function habilleVetements(_lugeur: Object3D): void {}
