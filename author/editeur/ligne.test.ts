import { expect, test } from 'vitest';
import { chuteSous, enLigne } from './ligne';

const M = 1 / 5000;

test.each([
  [12, 0, 6],
  [-7.2, 9.6, 6],
  [0, -4, 3],
  [0, 0, 2],
])('a line of %s by %s metres takes %s pieces, each along it', (x, z, n) => {
  const a = { u: 0.4, v: 0.6 };
  const { places, cap } = enLigne(a, { u: a.u + x * M, v: a.v + z * M }, 2.5);
  expect(places).toHaveLength(n);
  expect(places[n - 1].u - a.u).toBeCloseTo(x * M, 9);
  // The length of a model lies along its own X, which its heading turns onto (cos, -sin).
  expect(Math.cos(cap) * z + Math.sin(cap) * x).toBeCloseTo(0, 9);
});

test('a wall across a slope sits as deep as the snow falls under it', () => {
  const pente = (u: number): number => 0.4 * u * 5000;
  expect(chuteSous(pente, { u: 0.5, v: 0.5 }, 0, 2.5)).toBeCloseTo(0.5, 6);
  expect(chuteSous(pente, { u: 0.5, v: 0.5 }, Math.PI / 2, 2.5)).toBeCloseTo(0, 6);
});
