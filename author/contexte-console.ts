// What console commands need of the game's loop. Filled in when the console is made.

export interface ContexteConsole {
  /** One simulation step, as the game plays it. It runs at the title and in a pause too. */
  pas(): void;
}

export const contexteConsole = {} as ContexteConsole;
