/** Numbers from 0 to 1, the same at each start: pictures can be compared. */
export function creeSuite(graine: number): () => number {
  let etat = graine >>> 0;
  return () => {
    etat = (Math.imul(etat, 1664525) + 1013904223) >>> 0;
    return etat / 2 ** 32;
  };
}
