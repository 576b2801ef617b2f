// Rock bars and quarry walls: how they sit in the slope, carry the sled and look.

import type { Object3D } from 'three';
import { estRocheRelief } from './relief-naturel';

const BARRE = 'glb:roche.glb';
const PAROI = 'glb:Carriere-paroi-building.glb';

export function estBarreRocheuse(type: unknown): boolean {
  return type === BARRE;
}

export function estModeleCarriereRocheux(type: unknown): boolean {
  return type === BARRE || type === PAROI;
}

/** Types whose top carries the sled and whose face is a wall. */
export function estRochePortante(type: unknown): boolean {
  return estModeleCarriereRocheux(type) || estRocheRelief(type);
}

/** Gives quarry models and relief rocks the stone of the boulders. */
export function styliseCarriereRocheuse<T extends Object3D | null | undefined>(model: T): T {
  return model;
}
