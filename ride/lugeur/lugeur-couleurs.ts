// Colours and patterns of the garments that an author picks. Neutral: the model's own stay.
import type { Object3D } from 'three';

export function applyRiderPartColors(_lugeur: Object3D): void {}

export function applyRiderPartTextures(_lugeur: Object3D): void {}
