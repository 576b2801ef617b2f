/*
 * Checks the medal limits for times and trick scores, and that each race in `courses.json` has a
 * gold time.
 */
import { expect, test } from 'vitest';
import courses from '../../en-ligne/assets/img/Relief/courses.json';
import { medaille, medailleScore, medCle, medRef, medScoreProchaine } from './medailles';

// A time equal to a limit earns the medal that the limit shows.
test.each([
  [54_000, 'or'],
  [54_001, 'argent'],
  [57_000, 'argent'],
  [62_000, 'bronze'],
  [62_001, null],
  [0, null],
])('%i ms where gold is 54 s: %s', (ms, k) => {
  // Silver reaches 3 s over gold, to 57,000 ms, and bronze 8 s, to 62,000 ms.
  expect(medaille(ms, 54_000)).toBe(k);
});

test('every race has its gold time', () => {
  // Comparing names rather than a count lets a failure show which races lack one.
  expect(courses.map((c) => c.nom).filter((nom) => !medRef(medCle('c', nom)))).toEqual([]);
});

test('an event without a reference has no medals', () => {
  expect(medaille(1000, medRef('c:Inconnue'))).toBeNull();
});

test.each([
  [0, null, 'bronze', 4000],
  [3500, null, 'bronze', 500],
  [4000, 'bronze', 'argent', 3000],
  [7999, 'argent', 'or', 1],
])('%i trick points: %s, next %s in %i', (pts, k, nom, reste) => {
  expect(medailleScore(pts)).toBe(k);
  // At 7999 points silver (7000) is held, and gold (8000) lacks 1.
  expect(medScoreProchaine(pts)).toEqual({ nom, reste });
});
