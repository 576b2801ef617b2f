import { expect, test } from 'vitest';
import type { Maison } from './maisons';
import { creeSocles } from './socles';

const pente = (x: number): number => 100 - x / 4;

test('houses stand level, neighbours on one level, and the slope stays beyond them', () => {
  // A pair 20 m apart down the slope, and one that stands alone just out of their reach.
  const maisons: Maison[] = [
    [0, 0],
    [20, 0],
    [49, 0],
  ];
  const sur = creeSocles(maisons, pente);
  const h = (x: number, z = 0): number => sur(pente(x), x, z);
  for (const x of [-12, 0, 10, 20, 32]) expect(h(x), `${x} m`).toBeCloseTo(97.5, 3);
  expect(h(10, 11)).toBeCloseTo(97.5, 3);
  for (const x of [38, 49, 61]) expect(h(x), `${x} m`).toBeCloseTo(pente(49), 3);
  for (const x of [-28, 77]) expect(h(x), `${x} m`).toBe(pente(x));
});
