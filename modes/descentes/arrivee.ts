// End of a descent: time, record, medal, save, arrival panel.

/** The rider has crossed the arrival ring. */
export function termineDescente(): void {}
