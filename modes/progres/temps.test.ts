/*
 * Checks what survives the reading of stored times, and which ghosts fit a budget.
 */
import { expect, test } from 'vitest';
import { tempsDepuisSlot, tempsPourSlot, tempsVide } from './temps';

const fantome = (points: number) => ({ ms: 1000, pts: Array(points * 3).fill(1) });

test('good entries survive the bad ones beside them', () => {
  const lu = {
    d: { 0: 44_000, 1: -5, 2: '53000', 3: null },
    dd: { 0: 5, 1: 6 },
    c: [1, 2],
    f: { bon: fantome(2), court: fantome(1), boiteux: { ms: 1, pts: [1, 2, 3, 4, 5, 6, 7] } },
  };
  // The date of slope 1 goes because its time, -5, was refused. `court` has one point where two
  // are needed; the 7 numbers of `boiteux` don't divide by 3.
  expect(tempsDepuisSlot(lu)).toEqual({
    d: { 0: 44_000, 2: 53_000 },
    dd: { 0: 5 },
    c: {},
    f: { bon: fantome(2) },
  });
});

test.each([[undefined], [7], ['{}'], [null], [[]]])('%j holds no times', (lu) => {
  expect(tempsDepuisSlot(lu)).toEqual(tempsVide());
});

test('ghosts go in whole while they fit, the current slope first', () => {
  const etat = { ...tempsVide(), f: { A: fantome(4), B: fantome(2), C: fantome(2) } };
  // The 5 is the quoted one-letter name, 3, plus 2.
  const cout = (points: number) => JSON.stringify(fantome(points)).length + 5;
  const budget = cout(2) * 2;
  // After C, A no longer fits, but B fills the budget exactly.
  expect(Object.keys(tempsPourSlot(etat, ['C'], budget).f)).toEqual(['C', 'B']);
});
