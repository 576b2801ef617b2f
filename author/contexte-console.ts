// What console commands and author tools need of the game's loop. Filled in when the console is made.

export interface ContexteConsole {
  /** One simulation step, as the game plays it. It runs at the title and in a pause too. */
  pas(): void;
  /** Adds what a tool does at the end of each displayed image; `dt` is in seconds. */
  chaqueImage(ligne: { nom: string; si?: () => boolean; fait: (dt: number) => void }): void;
  /** What the last warm-up of shaders has done, in one line. */
  prechauffe?: string;
}

export const contexteConsole = {} as ContexteConsole;
