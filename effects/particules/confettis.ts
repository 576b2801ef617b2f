// Confetti over the arrival panel.

export interface OptionsConfettis {
  /** Size factor and seconds; they hold for later volleys too. */
  taille?: number;
  duree?: number;
  /** The volley stops as soon as this answers false. */
  tantQue?: () => boolean;
}

/** Fires a volley over the page; false when its effect can't be loaded. Neutral: no confetti. */
export function confettisTire(_opt?: OptionsConfettis): Promise<boolean> {
  return Promise.resolve(false);
}

/** Neutral: no confetti. */
export function confettisStop(): void {}

/** After a record: confetti as soon as the panel that tells it is open. Neutral: no confetti. */
export function _confettisRecord(): void {}
