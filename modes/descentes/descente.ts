// A descent begins: which slope, the rider at the summit, the decor as it was.

/** Makes `forcee` the slope of the descent; without a valid index, the next one of the draw. */
export function choisitVersant(_forcee?: number): void {}

/** Rider at rest at the summit, facing down the current slope; the next arch asks again. */
export function _poseAuSommet(): void {}

/** What the last descent knocked over stands again. */
export function _decorRearme(): void {}

/** Back to the summit after an arrival, on `piste` or on the next slope of the draw. */
export function retourSommet(_piste?: number): void {}

/** Bookkeeping of a run's start; a game that comes from the title loses the last one's progress. */
export function demarrePartie(_cible?: number): void {}
