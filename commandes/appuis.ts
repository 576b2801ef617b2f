// Presses of a gamepad in menus. Pads tell states, not presses: an input acts on the image where
// it goes down, and a button held from one screen to the next does nothing there.
import { padChoisi } from './manette';

/** Pad button of each input; a stick pushed far enough counts as the cross. */
const BOUTONS = {
  a: 0,
  b: 1,
  x: 2,
  y: 3,
  lb: 4,
  select: 8,
  start: 9,
  up: 12,
  down: 13,
  left: 14,
  right: 15,
} as const;

export type Entree = keyof typeof BOUTONS;

interface Manette {
  axes: readonly number[];
  buttons: readonly { pressed: boolean }[];
}

const ENTREES = Object.keys(BOUTONS) as Entree[];
const SEUIL = 0.6;

/** Axis and sign of the left stick that stand for a direction. */
const MANCHE: Partial<Record<Entree, [axe: number, signe: number]>> = {
  up: [1, -1],
  down: [1, 1],
  left: [0, -1],
  right: [0, 1],
};

function tenue(pad: Manette, entree: Entree, croixSeule: boolean): boolean {
  if (pad.buttons[BOUTONS[entree]]?.pressed) return true;
  const manche = croixSeule ? undefined : MANCHE[entree];
  return manche !== undefined && (pad.axes[manche[0]] ?? 0) * manche[1] > SEUIL;
}

export interface Appuis {
  /** Reads the pad, once an image; false without a pad. `croixSeule`: the stick is no cross now. */
  lit(pad?: Manette | null, croixSeule?: boolean): boolean;
  /** The input has gone down since the previous reading. */
  presse(entree: Entree): boolean;
  /** -1 for a press to the left, 1 to the right, else 0. */
  dx(): -1 | 0 | 1;
  /** -1 for a press up, 1 down, else 0. */
  dy(): -1 | 0 | 1;
  /** What is held at the next reading counts only once it has been released. */
  retient(): void;
}

export function creeAppuis(): Appuis {
  const tenues = new Set<Entree>();
  const neuves = new Set<Entree>();
  const sens = (moins: Entree, plus: Entree): -1 | 0 | 1 => {
    if (neuves.has(moins)) return -1;
    return neuves.has(plus) ? 1 : 0;
  };
  return {
    lit(pad = padChoisi(), croixSeule = false) {
      neuves.clear();
      if (!pad) return false;
      for (const entree of ENTREES) {
        if (!tenue(pad, entree, croixSeule)) tenues.delete(entree);
        else if (!tenues.has(entree)) {
          tenues.add(entree);
          neuves.add(entree);
        }
      }
      return true;
    },
    presse: (entree) => neuves.has(entree),
    dx: () => sens('left', 'right'),
    dy: () => sens('up', 'down'),
    retient() {
      neuves.clear();
      for (const entree of ENTREES) tenues.add(entree);
    },
  };
}
