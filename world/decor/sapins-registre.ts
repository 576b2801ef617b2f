// One switch for every tree on the mountain. Whatever draws trees reads it where it decides what is
// visible, so that trees that come later obey it too.

import type { Material } from 'three';

export const reglages = { ENABLE_SAPINS: true };

/** What trees wear that are always drawn, and so never asked whether they are visible. */
export const matieresBois: Material[] = [];

/** Shows trees, or hides them all from the next image on. */
export function setSapins(on: boolean): void {
  reglages.ENABLE_SAPINS = on;
  for (const mat of matieresBois) mat.visible = on;
}
