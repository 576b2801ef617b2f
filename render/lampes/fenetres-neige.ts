// Light of windows on the snow before a house.
import type { Object3D } from 'three';

/**
 * Adds to `groupe` the light that the windows of `modele` throw on the snow.
 * Neutral: no light outside.
 */
export function _attachWindowSpill(_groupe: Object3D, _modele: Object3D): void {}

/** Puts a halo on each window pane of a house. Neutral: no halo. */
export function _addCustomWindowHalos(_maison: Object3D): void {}
