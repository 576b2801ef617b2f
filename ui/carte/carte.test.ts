/*
 * Checks the arithmetic behind the plan and the radar without drawing either. Screen points become
 * shares of the plan and come back, and text boxes are held against each other and the borders.
 * Waypoint and cursor are module state that outlives a test, so their tests set them first.
 */
import { expect, test, vi } from 'vitest';

// Needed before the imports run: carte-etat reads the store on loading, and wpPose and wpEfface
// write to it.
vi.hoisted(() =>
  vi.stubGlobal('localStorage', { getItem: () => null, setItem: () => {}, removeItem: () => {} }),
);

import { repereDe, repereVers } from '../../commun/reperes';
import { duPlan, surPlan } from './carte-dessin';
import { bords, estLibre, numerote } from './carte-domaine';
import { etatCarte, wpEfface, wpList, wpPose, wpVise } from './carte-etat';
import { carteOrdre } from './carte-listes';
import { projette, rentre } from './radar';

test.each([500, 700, 1024])('a click and its waypoint agree on a plan of %i pixels', (cote) => {
  for (const [x, y] of [
    [cote / 2, cote / 2],
    [0.1 * cote, 0.9 * cote],
  ]) {
    const { u, v } = duPlan(cote, x, y);
    const [px, py] = surPlan(cote, u, v);
    expect(Math.hypot(px - x, py - y)).toBeLessThan(1e-6);
  }
  expect(duPlan(cote, 0, cote)).toEqual({ u: 0, v: 1 });
});

test('there is one waypoint, and none on the edge', () => {
  expect(wpPose({ u: 0.7, v: 0.2 }) && wpPose({ u: 0.4, v: 0.6 })).toBe(true);
  // A refused point leaves the list alone, so the second waypoint set above is still there.
  expect(wpPose({ u: 0, v: 0.5 }) || wpPose({ u: 1, v: 0.5 })).toBe(false);
  expect(wpList).toEqual([{ u: 0.4, v: 0.6 }]);
  expect([wpEfface(), wpEfface()]).toEqual([true, false]);
});

test.each([30, 144])('the stick crosses the plan as fast at %i images a second', (ips) => {
  etatCarte.wpCur = { u: 0, v: 0.5 };
  // The steps add up to one second, hence 0.78. The 0.1 is under the rest threshold of 0.2, so v
  // doesn't drift.
  for (let i = 0; i < ips; i++) expect(wpVise(1, 0.1, 1 / ips)).toBe(true);
  expect(etatCarte.wpCur.u).toBeCloseTo(0.78);
  expect(etatCarte.wpCur.v).toBe(0.5);
  expect(wpVise(0.1, 0, 1)).toBe(false);
});

// Without room for 11, its turn goes to 12; 16 is then only four away and is passed over, while 17
// is written as the piste's end.
test.each([
  ['all have room', [], [1, 6, 11, 16, 17]],
  ['one has none', [11], [1, 6, 12, 17]],
])('marker numbers, where %s', (_nom, pleins: number[], attendus) => {
  const ecrits: number[] = [];
  const stations = Array.from({ length: 17 }, (_, i) => ({ num: i + 1, total: 17 }));
  numerote(stations, ({ num }) => !pleins.includes(num) && ecrits.push(num) > 0);
  expect(ecrits).toEqual(attendus);
});

test('boxes that touch are free', () => {
  const boite = { x: 0, y: 0, w: 10, h: 10 };
  expect(estLibre([boite], { ...boite, x: 10 })).toBe(true);
  expect(estLibre([boite], { ...boite, x: 9, y: 9 })).toBe(false);
});

// Half the box must fit on each side: x from 30 to 470, y from 8 to 492, limits included.
test.each([
  [250, 250, true],
  [30, 492, true],
  [29, 250, false],
  [471, 250, false],
  [250, 7, false],
  [250, 493, false],
])('a name at %i, %i of a plan of 500 pixels is whole: %s', (x, y, entier) => {
  expect(estLibre(bords(500), { x, y, w: 60, h: 16 })).toBe(entier);
});

test('found riddles come last', () => {
  expect(carteOrdre('01010')).toEqual([0, 2, 4, 1, 3]);
});

test.each([
  ['ahead', 0, 500, 0, 92, 51.5],
  ['on the left, out of reach', 4000, 0, 0, 11, 92],
  ['ahead after a turn', 1000, 0, Math.PI / 2, 92, 11],
])('radar: %s', (_nom, tx, tz, cap, x, y) => {
  const p = projette(tx, tz, cap);
  expect(p.x).toBeCloseTo(x);
  expect(p.y).toBeCloseTo(y);
});

test('names stay within the disc', () => {
  // At 63.5 the box's far corner lies hypot(29.75, 71), about 77, from the middle.
  expect(74 * rentre(0, -74, 29.75, 7.5)).toBeCloseTo(63.5, 1);
  expect(rentre(10, 0, 29.75, 7.5)).toBe(1);
  expect(rentre(10, 0, 80, 7.5)).toBe(0);
});

test('named squares', () => {
  // Twenty squares a side, each read as its middle: M is the 13th, so 12.5 / 20 = 0.625.
  expect(['M13', ' m 13 ', 'M07', 'T20'].map(repereVers)).toEqual([
    { u: 0.625, v: 0.625 },
    { u: 0.625, v: 0.625 },
    { u: 0.625, v: 0.325 },
    { u: 0.975, v: 0.975 },
  ]);
  expect(['M0', 'M21', 'U1', 'M 1 3', 'MM1', '', 7].map(repereVers)).toEqual(Array(7).fill(null));
  for (const code of ['A1', 'K11', 'T20']) {
    const { u, v } = repereVers(code)!;
    expect(repereDe(u, v)).toBe(code);
  }
  expect([repereDe(1, 0.5), repereDe(-0.001, 0.5)]).toEqual([null, null]);
});
