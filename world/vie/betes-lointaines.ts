// What far animals still show. There are none yet.

/** Each image. Neutral: no animal. */
export function _betesLoinMaj(): void {}
