// Freezes and thaws the game. The races' clock stops with it.

import { creeHorlogePause } from '../commun/horloge-pause';
import { etatJeu } from './etat-jeu';

/** Time base of races, without pauses. */
export const horlogeCourse = creeHorlogePause();

/** The only writer of `paused`. Shows and hides nothing. */
export function pausePose(on: boolean): void {
  etatJeu.paused = on;
  horlogeCourse.pause(on);
}

/** "Now" of the races, in milliseconds. */
export function crMaintenant(): number {
  return horlogeCourse.lit();
}
