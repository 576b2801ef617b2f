/*
 * Checks that regle writes the values that fit into the settings it was given, gives back that
 * same object, and leaves the rest untouched.
 */
import { expect, test } from 'vitest';
import { regle } from './regle';

const depart = () => ({ ENABLE_X: true, force: 2, teinte: [1, 2], modele: null as object | null });

test.each([
  ['known keys', { ENABLE_X: false, force: 0 }, { ENABLE_X: false, force: 0 }],
  [
    'a list, and an object where none was',
    { teinte: [3], modele: {} },
    { teinte: [3], modele: {} },
  ],
  ['other types', { ENABLE_X: 1, force: '3', teinte: {}, modele: [] }, {}],
  ['a hole', { force: undefined }, {}],
  ['NaN', { force: Number.NaN }, {}],
  ['unknown and inherited keys', Object.assign(Object.create({ force: 9 }), { vol: 1 }), {}],
  ['nothing', null, {}],
  ['a text', 'force', {}],
])('%s', (_nom, o, change) => {
  const reglages = depart();
  expect(regle(reglages, o)).toBe(reglages);
  // Unlike toEqual, the strict form also fails on a key left holding undefined, which the case
  // with a hole needs.
  expect(reglages).toStrictEqual({ ...depart(), ...change });
});

test('only the keys that may be changed', () => {
  expect(regle(depart(), { force: 5, ENABLE_X: false }, ['force'])).toEqual({
    ...depart(),
    force: 5,
  });
});
