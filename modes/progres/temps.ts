// Which times and ghosts may enter a saved game, and which come out of one.

/** A recorded run: its time in ms, and x, z (metres), t (seconds) of each point in one list. */
export interface Fantome {
  ms: number;
  pts: number[];
}

/** d: best time of each slope; dd: when it was ridden; c: records of races; f: ghosts. */
export interface TempsSlot {
  d: Record<string, number>;
  dd: Record<string, number>;
  c: Record<string, number>;
  f: Record<string, Fantome>;
}

export function tempsVide(): TempsSlot {
  return { d: {}, dd: {}, c: {}, f: {} };
}
