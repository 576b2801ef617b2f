/*
 * Pins the share of rock that slope, curvature and place on the mountain give, then the two
 * measures of slope and curvature on simple grounds.
 */
import { expect, test } from 'vitest';
import { lapAt, pentePlateAt, rocheAt } from './roche';

/**
 * Slopes are passed as cosines, 1 being flat.
 */
const pente = (degres: number): number => Math.cos((degres * Math.PI) / 180);

test.each([
  ['a cliff beyond the slopes', 1.03, 60, 0, 0],
  ['a sharp ridge that is not steep', 1, 21.9, 5, 0],
  ['29°', 0.5, 29, 0, 0.5],
  ['29° on a ridge', 0.5, 29, 0.6, 0.775],
  ['36° in a hollow', 0.5, 36, -2, 0.45],
  ['36° on a ridge', 0.5, 36, 2, 1],
])('rock on %s', (_nom, rr, degres, lap, part) => {
  expect(rocheAt(rr, pente(degres), lap)).toBeCloseTo(part, 3);
});

test('an even incline has its slope and no curvature; a ridge is convex', () => {
  const plan = (_u: number, v: number): number => 5000 * v;
  expect([lapAt(plan, 0.5, 0.5, 5000), pentePlateAt(plan, 0.5, 0.5, 5000)]).toEqual([
    expect.closeTo(0, 9),
    expect.closeTo(pente(45), 9),
  ]);
  // A ridge counts as positive, although the second derivative of its heights is negative.
  expect(lapAt((u) => -Math.abs(u - 0.5) * 5000, 0.5, 0.5, 5000)).toBeCloseTo(9.042 / 2, 2);
});
