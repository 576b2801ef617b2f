// Confetti over the arrival panel.

/** Shows confetti while `tantQue` answers true; false when none were shown. */
export function confettisTire(_opt: { tantQue: () => boolean }): Promise<boolean> {
  return Promise.resolve(false);
}

export function confettisStop(): void {}

/** After a record: confetti as soon as the panel that tells it is open. */
export function _confettisRecord(): void {}
