// Chain of tricks of a descent.
import type { Figure } from './tricks';

/** Adds a figure to the open chain. */
export function _trickAjoute(_f: Figure): void {}

/** At a landing, on snow or a rail: pays the obstacles cleared in the flight. */
export function _trickGap(): void {}

/** Then its time; a rotation of the same landing must be in the chain by now. */
export function _trickAir(): void {}

/** A hit: the flight under way pays nothing and the open chain is lost. */
export function _trickCasse(): void {}

/** Banks the descent's tricks and starts from no score. Neutral: no trick to bank. */
export function _trickRepart(): void {}
