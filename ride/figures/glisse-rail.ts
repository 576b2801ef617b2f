// Rail step of a simulation step: it catches the sled on a rail, carries and releases it.
import type { Figure } from './tricks';

/** The slide under way as a figure, from 2 m on; null before and off the rail. Neutral: no slide. */
export function slideEnCours(): Figure | null {
  return null;
}

/** Runs after `vstep`, `dt` in seconds. Neutral: no rail catches the sled. */
export function _slideMaj(_dt: number): void {}
