/*
 * Checks the moves between rows and columns on one menu, where buttons 0 to 4 each fill a row and
 * 5 to 9 share the sixth.
 */
import { expect, test } from 'vitest';
import { colonneVoisine, rangs, rangVoisin } from './rangs';

// Five wide buttons, then a row of five small ones.
const MENU = rangs([false, false, false, false, false, true, true, true, true, true]);

// Up from 9 leaves column 4 for a row of one, so it lands on 4; the unknown 42 counts as row 0.
test.each([
  ['down from the last wide one', 4, 1, 5],
  ['down from a small one, round to the top', 7, 1, 0],
  ['up from the top, round to the small ones', 0, -1, 5],
  ['up from a small one', 9, -1, 4],
  ['from a selection that is gone', 42, 1, 1],
])('%s', (_nom, sel, d, attendu) => {
  expect(rangVoisin(MENU, sel, d)).toBe(attendu);
});

test('left and right stay in a row, and belong to the setting of a wide button', () => {
  expect(colonneVoisine(MENU, 9, 1)).toBe(5);
  expect(colonneVoisine(MENU, 5, -1)).toBe(9);
  expect(colonneVoisine(MENU, 0, 1)).toBe(-1);
  expect(rangVoisin([], 0, 1)).toBe(0);
});
