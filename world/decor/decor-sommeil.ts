// Still decor whose matrices rest until it moves. None rests yet.
import type { Object3D } from 'three';

/** Puts the still objects of the scene to sleep. Neutral: all decor stays awake. */
export function endortDecor(_scene: Object3D): void {}
