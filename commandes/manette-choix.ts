// Which of the connected gamepads is read.

export interface ManetteListee {
  connected: boolean;
  axes: readonly number[];
  buttons: readonly unknown[];
}

/**
 * The first pad with two sticks; without one, the pad with the most axes, then buttons. Some
 * headsets and keyboards pose as pads without any control: never those.
 */
export function choisitManette<T extends ManetteListee>(pads: Iterable<T | null>): T | null {
  let choix: T | null = null;
  let mieux = 0;
  for (const pad of pads) {
    if (!pad?.connected) continue;
    if (pad.axes.length >= 4) return pad;
    const note = pad.axes.length * 100 + pad.buttons.length;
    if (note > mieux) {
      mieux = note;
      choix = pad;
    }
  }
  return choix;
}
