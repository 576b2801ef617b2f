// Stances on a rail that was taken along. Half a push of the right stick holds one, a full push is
// left for the ollie that leaves the rail.

import { rapproche } from '../../commun/cadence';
import type { Appui, EtatSlide } from '../../etat/etat-luge';
import { type Figure, GRIND_SEUIL_DEG } from './tricks';

/** Pushes of the stick between which it holds a stance. */
export const GRIND_SEUIL = 0.34;
export const GRIND_PLEIN = 0.78;
/** What a held stance may go beyond them, so that it doesn't flicker. */
const MARGE = 0.04;
/** Pitch of the sled and bend of the back in a nose grind, in radians; a five-o turns them over. */
export const GRIND_TANGAGE = (18 * Math.PI) / 180;
export const GRIND_BUSTE = (-26 * Math.PI) / 180;
/** Seconds in which a stance shows. */
const TAU_S = 0.12;

/** Stance for a stick at `axeY` (-1 up): 1 nose grind, -1 five-o, 0 none. */
export function grindDemande(axeY: number, precedent = 0): number {
  const a = Math.abs(axeY);
  const posture = axeY > 0 ? -1 : 1;
  const marge = posture === precedent ? MARGE : 0;
  return a >= GRIND_SEUIL - marge && a <= GRIND_PLEIN + marge ? posture : 0;
}

/** May a flick leave the rail? `clavierAvant`: the key that leans forward is held. */
export function grindOlliePermis(axeY: number, clavierAvant = false): boolean {
  return clavierAvant || axeY < -(GRIND_PLEIN + MARGE);
}

/** Was this rail taken along? */
export function estGrind(slide: Pick<EtatSlide, 'angle'>): boolean {
  return slide.angle < GRIND_SEUIL_DEG;
}

/** The stance as shown, `dt` seconds later. */
export function grindLisse(valeur: number, cible: number, dt: number): number {
  return rapproche(valeur, cible, Math.max(0, dt), TAU_S);
}

/** Counts the metres ridden since the place `avant` for the stance in force. */
export function grindNote(slide: Pick<EtatSlide, 's' | 'grind' | 'appuis'>, avant: number): void {
  const m = Math.abs(slide.s - avant);
  if (m === 0) return;
  const dernier = slide.appuis.at(-1);
  if (dernier?.type === slide.grind) dernier.m += m;
  else slide.appuis.push({ type: slide.grind, m });
}

/** A slide as a figure, which later steps don't change. */
export function grindFigure({ s, s0, angle, appuis }: Omit<EtatSlide, 'rail' | 'sens'>): Figure {
  const copie = appuis.map((a): Appui => ({ ...a }));
  return { type: 'slide', m: Math.abs(s - s0), angle, appuis: copie };
}
