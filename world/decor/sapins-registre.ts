// One switch for every tree on the mountain. Whatever draws trees reads it where it decides what is
// visible, so that trees that come later obey it too.

export const reglages = { ENABLE_SAPINS: true };

/** Shows trees, or hides them all from the next image on. */
export function setSapins(on: boolean): void {
  reglages.ENABLE_SAPINS = on;
}
