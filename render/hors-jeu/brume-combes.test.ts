/*
 * Checks fondLu on a grid whose column k holds k + 0.5, so that an even reading at u gives 192 ×
 * u.
 */
import { expect, test } from 'vitest';
import { fondLu } from './brume-combes';

test('the floor changes evenly from cell to cell, and stays level beyond the outermost', () => {
  const pente = Float32Array.from({ length: 192 * 192 }, (_, k) => (k % 192) + 0.5);
  for (const u of [0.1, 0.3007, 0.77]) {
    expect(fondLu(pente, u, 0.4)).toBeCloseTo(192 * u, 3);
  }
  expect([0, 1].map((bord) => fondLu(pente, bord, bord)).map(Math.round)).toEqual([1, 191]);
});
