/*
 * Pins the altitudes to fixed figures: those of riddles go in steps of 25 m and below 0 beyond the
 * foot, while the HUD stops at 0.
 */
import { expect, test } from 'vitest';
import { altiBrut, altimetre, graduations } from './altimetre';

test.each([
  ['summit', 0.5, 0.5, 2500],
  ['foot', 1, 0.5, 0],
  ['a riddle of the star hunt', 0.40031, 0.42993, 1900],
  ['corner of the map', 0, 0, -1025],
])('%s', (_nom, u, v, alt) => {
  expect(altimetre(u, v)).toBe(alt);
});

test('the HUD never goes below 0', () => {
  // Unclamped, 1.4 would give -1000.
  expect([0, 0.5, 1, 1.4].map(altiBrut)).toEqual([2500, 1250, 0, 0]);
});

test('nine circles between summit and foot', () => {
  const cercles = graduations();
  expect(cercles.map((c) => c.alt)).toEqual([2250, 2000, 1750, 1500, 1250, 1000, 750, 500, 250]);
  expect(cercles.filter((c) => c.maitre)).toHaveLength(4);
});
