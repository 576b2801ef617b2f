// Chain of tricks of a descent. No trick counts yet.

/** Banks the descent's tricks and starts from no score. Neutral: no trick to bank. */
export function _trickRepart(): void {}
