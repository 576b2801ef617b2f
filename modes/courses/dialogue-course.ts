// The question before a timed descent, in the window that races share.

/** Asks whether the current slope is to be timed; pauses the game until the answer. */
export function openDescenteStart(): void {}

/** Closes without an answer, which counts as a no. */
export function closeRaceAgain(): void {}

/** Answers with the selected button. */
export function raceAgainActivate(): void {}

/** Moves the selection by -1, 0 or 1 across and down. */
export function _raMove(_dx: number, _dy: number): void {}

/** Keys and clicks of the window. Called once, when the page stands, before other keys. */
export function dialogueCourseInstalle(): void {}
