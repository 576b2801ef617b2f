// Arrival panel: what the descent was worth, and where to go next.

export interface ResultatArrivee {
  isRecord: boolean;
  /** Best time before this run in ms, 0 without one. */
  prevBest: number;
  gapMs: number;
  /** The run was not timed. */
  balade: boolean;
}

/** Fills and shows the panel. Times in seconds. */
export function ouvrePanneauArrivee(
  _runTime: number,
  _totalTime: number,
  _rec: ResultatArrivee,
): void {}

/** Moves the selection; all choices form one column. */
export function _pdChMove(_dx: number, _dy: number): void {}

/** Does what the selected choice says. */
export function _pdChValide(): void {}

/** Keys and clicks of the panel. Called once, when the page stands. */
export function panneauArriveeInstalle(): void {}
