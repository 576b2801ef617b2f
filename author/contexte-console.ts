// What console commands and author tools need of the game's loop. Filled in when the console is made.

import type { Cadence } from '../etat/cadence';

export interface ContexteConsole {
  /** One simulation step, as the game plays it. It runs at the title and in a pause too. */
  pas(): void;
  /** How the last image became simulation steps, and the jitter below which it may snap to whole ones. */
  cadence: Readonly<Cadence>;
  CALE_GIGUE_MAX: number;
  /** Adds what a tool does at the end of each displayed image; `dt` is in seconds. */
  chaqueImage(ligne: { nom: string; si?: () => boolean; fait: (dt: number) => void }): void;
  /** What the last warm-up of shaders has done, in one line. */
  prechauffe?: string;
}

export const contexteConsole = {} as ContexteConsole;
