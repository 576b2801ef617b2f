// Chance. The mountain's own draws stand in `terrain/hauteurs/noise.ts`: they never change.

/** A draw between two numbers. */
export function hasardEntre(de: number, a: number): number {
  return de + (a - de) * Math.random();
}

/** The same for a pair of settings, and for any source of chance. */
export function hasardDans(
  [de, a]: readonly [number, number],
  tire: () => number = Math.random,
): number {
  return de + (a - de) * tire();
}

/** Numbers from 0 to 1, the same at each start: pictures can be compared. */
export function creeSuite(graine: number): () => number {
  let etat = graine >>> 0;
  return () => {
    etat = (Math.imul(etat, 1664525) + 1013904223) >>> 0;
    return etat / 2 ** 32;
  };
}

/** The number from 0 to 1 that belongs to a number or to a pair, at every start. */
export function hachage(a: number, b = 1): number {
  const x = Math.sin(127.1 * a + 311.7 * b) * 43758.5453;
  return x - Math.floor(x);
}
