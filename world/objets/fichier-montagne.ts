// The mountain's edit file: its name, and what its records mean.

/** The one mountain of the game, under `edits/`. */
export const MAP_FILE = 'Vuriziv-id-ozoz-A2.json';
