// Every way to start again: full reset, quick retry, return from the arrival panel.

/** Puts every live value of a run back and the rider at the summit, on slope `cible` if given. */
export function resetRun(_cible?: number): void {}

/** Quick retry (R, B): the race under way, or else the next descent. */
export function instantRestart(): void {}

/** The one place where a descent is ridden again. `choisi`: the player named this start. */
export function _resetDescenteVoulue(_cible?: number, _choisi = false): void {}

/** Leaves the arrival panel for the summit, on `piste` or on the next slope of the draw. */
export function retourDepuisArrivee(_piste?: number): void {}

/** "Retour au sommet" of the arrival panel, whatever is selected there. */
export function retourAleatoireDepuisArrivee(): void {
  retourDepuisArrivee();
}
