// Thin snow on what looks up, and frost on edges.
import type { Object3D } from 'three';

/** Puts thin snow on the faces of an object that look up. Neutral: no thin snow. */
export function applySnowCaps(_objet: Object3D, _force = 0.5, _seuil = 0.55): void {}

/** Frosts the edges of an object. Neutral: no frost. */
export function applyFrostRim(_objet: Object3D, _force = 0.3): void {}
