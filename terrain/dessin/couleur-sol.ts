// Colour and curvature of the snow at a vertex of the terrain.

import { Color } from 'three';

/** Writes the colour of the terrain's snow into `couleur`. The whole mountain has one. */
export function _solCouleur(couleur: Color): Color {
  return couleur.setHex(0xdfe9ff);
}

export function _couleurNeigeIci(_u: number, _v: number, couleur = new Color()): Color {
  return _solCouleur(couleur);
}

/** How much moonlight a point at height y receives, given the height under which it is hidden. */
export function partLune(y: number, horizon: number): number {
  const t = (y - horizon) / 14 + 0.5;
  return t < 0 ? 0 : t > 1 ? 1 : t;
}
