// Freezes and thaws the game.
import { etatJeu } from './etat-jeu';

/** The only writer of `paused`. Shows and hides nothing. */
export function pausePose(on: boolean): void {
  etatJeu.paused = on;
}
