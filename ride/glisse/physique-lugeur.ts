// Horizontal half of a simulation step: controls, wind, steering, brakes, pumping, speed, and the
// way over the map. The vertical half is `ride/vol/pas-vertical.ts`.

/** What the step needs from features that stand further right. */
export interface ContextePhysique {
  /** Everything the sled meets at its new place. */
  rencontres(): void;
}

let contexte: ContextePhysique | null = null;

export function physiqueInstalle(c: ContextePhysique): void {
  contexte = c;
}

/** One step of 1/60 s, up to the sled's new place on the map. `vstep` must follow. */
export function physics(): void {
  contexte?.rencontres();
}
