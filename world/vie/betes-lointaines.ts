// What far animals still show. There are none yet.

/** Each image. */
export function _betesLoinMaj(): void {}
