// Garments that move with the ride: pompom, bag, mittens. Neutral until then: they hang still.
import type { Object3D } from 'three';

export function habilleVetements(_lugeur: Object3D): void {}
