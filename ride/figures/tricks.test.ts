/*
 * Pins what tricks are worth and how they read, as tables of inputs and expected results. Short
 * builders make the figures; single ones go through `pointsFigure` and `nomFigures`, whole chains
 * through `chaine`. The numbers are written out for the current constants, so retuning one means
 * working out its rows again.
 */
import { expect, test } from 'vitest';
import type { Appui } from '../../etat/etat-luge';
import {
  airCompte,
  chaine,
  type Figure,
  multiplicateur,
  nomFigures,
  plaqCompte,
  pointsFigure,
} from './tricks';

const rot = (demi: number): Figure => ({ type: 'rot', demi });
const slide = (m: number, angle: number, appuis?: Appui[]): Figure => ({
  type: 'slide',
  m,
  angle,
  ...(appuis && { appuis }),
});
const air = (s: number): Figure => ({ type: 'air', s });
const gap = (m: number, n = 1): Figure => ({ type: 'gap', m, n });
const piquet = (n: number): Figure => ({ type: 'piquet', n });

// 24.6° and 25° both round to 150 points, but only the second is named a boardslide. A 1.5 m
// stretch in `appuis` is under `SLIDE_MIN_M` and drops out of the name.
test.each<[Figure, number, string]>([
  [rot(0), 0, '0°'],
  [rot(1), 100, '180°'],
  [rot(-2), 325, '360°'],
  [rot(5), 1543, '900°'],
  [slide(1.99, 0), 0, 'GRIND'],
  [slide(2, 0), 24, 'GRIND'],
  [slide(10, 24.6), 150, 'GRIND'],
  [slide(10, 25), 150, 'BOARDSLIDE 25°'],
  [slide(32, 90), 614, 'BOARDSLIDE 90°'],
  [
    slide(
      12,
      0,
      [0, 1, -1].map((type) => ({ type, m: 4 })),
    ),
    144,
    'GRIND + NOSE GRIND + FIVE-O',
  ],
  [
    slide(
      7.5,
      0,
      [1.5, 6].map((m, i) => ({ type: 1 - i, m })),
    ),
    90,
    'GRIND',
  ],
  [air(0.44), 0, ''],
  [air(0.45), 25, ''],
  [air(2), 273, ''],
  [gap(0), 0, 'OLLIE'],
  [gap(2.8, 2), 56, 'OLLIE x2'],
  [piquet(3), 75, 'PIQUET x3'],
  [{ type: 'plaq', ecart: 0 }, 0, ''],
  [rot(Number.NaN), 0, '0°'],
])('%j is worth %d and reads %j', (figure, points, nom) => {
  expect([pointsFigure(figure), nomFigures(figure)]).toEqual([points, nom]);
});

// A repeat fills half a step: 3 gestures of 2 kinds give 1 + (2 + 0.5 - 1) × 0.5 = 1.75.
test.each([
  [0, 0, 1],
  [1, 1, 1],
  [2, 1, 1.25],
  [2, 2, 1.5],
  [3, 2, 1.75],
  [6, 6, 3.5],
  [13, 1, 4],
  [20, 20, 4],
])('%d gestures of %d kinds multiply by %d', (n, variete, mult) => {
  expect(multiplicateur(n, variete)).toBe(mult);
});

// The total is rounded last: 100 + 56 + 63 = 219, times 1.5 for two gestures, is 328.5, so 329.
test.each<[Figure[], boolean, number, string]>([
  [[rot(1), gap(2.8), air(0.8)], false, 329, '180° + OLLIE'],
  [[rot(2), air(1), slide(10, 90)], true, 1184, '360° + BOARDSLIDE 90° SWITCH'],
  [[rot(2), rot(2)], false, 813, '360° x2'],
  [
    [rot(1), slide(10, 90), piquet(2), slide(10, 60), rot(1), piquet(1)],
    false,
    1785,
    '180° x2 + BOARDSLIDE x2 + PIQUET x3',
  ],
  [[rot(1), slide(1, 0)], true, 130, '180° SWITCH'],
  [[], false, 0, ''],
])('%j, backwards %j: %d points', (figures, backwards, total, nom) => {
  expect(chaine(figures, { switch: backwards })).toMatchObject({ total, nom });
});

test('a flight counts from 0.45 s on, in a chain that holds a half-turn', () => {
  // Nine seconds alone still fail, because `AIR_SOLO_S` matters only while `AIR_EXIGE_ROTATION` is
  // off.
  expect([airCompte(0.45, false, 1), airCompte(0.44, false, 1), airCompte(9, true, 0)]).toEqual([
    ...[true, false, false],
  ]);
  // Clean landings are measured, but don't pay.
  expect(plaqCompte(0, 2)).toBe(false);
});
