/*
 * Pins the noise and the bicubic read to fixed values, because a change in rounding would move the
 * whole mountain.
 */
import { expect, test } from 'vitest';
import { bicubique } from './echantillon';
import { creeTirage, hash2, pnoise, ssm, vnoise } from './noise';

test('the hash and the draws are those of the baked mountain, to the last bit', () => {
  expect(hash2(0, 0)).toBe(0);
  expect(hash2(1, 0)).toBe(1670125222 / 2 ** 32);
  // `Math.imul` keeps 32 bits, so -1 and 2^32 - 1 are the same integer.
  expect(hash2(-1, 0)).toBe(hash2(2 ** 32 - 1, 0));
  const tire = creeTirage(20260701);
  expect([tire(), tire(), tire()].map((x) => x.toFixed(6))).toEqual([
    '0.535592',
    '0.340960',
    '0.744138',
  ]);
});

test('lattice points carry the draw in value noise and 0 in gradient noise', () => {
  for (const [x, y] of [
    [3, 5],
    [-7, 2],
    [0, 0],
  ]) {
    expect(vnoise(x, y)).toBe(hash2(x, y));
    // `toBe` tells -0 from 0, hence the absolute value.
    expect(Math.abs(pnoise(x, y))).toBe(0);
  }
  // Negative coordinates belong to the cell on their left: no seam along the axes.
  expect(vnoise(-1e-9, 0.4)).toBeCloseTo(vnoise(1e-9, 0.4), 6);
  expect([ssm(-1), ssm(0.5), ssm(2)]).toEqual([0, 0.5, 1]);
});

test('a bicubic read passes through its samples and repeats the edge', () => {
  const n = 8;
  const d = Float32Array.from({ length: n * n }, (_, k) => Math.sin(k * 1.7) * 10);
  expect(bicubique(d, n, 3, 5)).toBe(d[5 * n + 3]);
  expect(bicubique(d, n, -4, 2)).toBe(d[2 * n]);
  // Reads stop at column 6.999, just short of the last sample, so the match is close but not
  // exact.
  expect(bicubique(d, n, 99, 2)).toBeCloseTo(d[2 * n + n - 1], 1);
  const rampe = Float32Array.from({ length: n * n }, (_, k) => (k % n) * 2);
  // At 2 per column, 3.25 gives 6.5 whatever the row.
  expect(bicubique(rampe, n, 3.25, 4.6)).toBeCloseTo(6.5, 6);
});
