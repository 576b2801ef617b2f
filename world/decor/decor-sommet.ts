// Objects of the summit that must stay on the snow when the ground under them changes.
import type { Object3D } from 'three';
import { hU } from '../../terrain/hauteurs/elevation';

export interface ObjetSommet {
  group: Object3D | null;
  u: number;
  v: number;
  /** Height of its lowest point above its origin. */
  off: number;
}

/** Whoever stands something on the summit adds it here. */
export const summitDecor: ObjetSommet[] = [];

/** Puts them all back on the ground. */
export function reseatSummitDecor(): void {
  for (const { group, u, v, off } of summitDecor) {
    if (group) group.position.y = hU(u, v) - off;
  }
}
