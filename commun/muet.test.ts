/*
 * Checks how failures are gathered by place: counted, warned of once, listed by number. The counts
 * and the voice switch live in the module and outlast a test, so both are set back before each
 * one; the spy on `console.warn` keeps the output quiet and counts the warnings.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { muet, muetReset, muetSites, setCatchVoix } from './muet';

beforeEach(() => {
  muetReset();
  setCatchVoix(true);
  vi.spyOn(console, 'warn').mockImplementation(() => {});
});
afterEach(() => vi.restoreAllMocks());

test('a guard that fails every frame warns once and keeps the last message', () => {
  for (let i = 0; i <= 1000; i++) muet(new Error(`panne ${i}`), 'image:ciel');
  expect(console.warn).toHaveBeenCalledTimes(1);
  expect(muetSites()).toMatchObject([{ site: 'image:ciel', n: 1001, message: 'panne 1000' }]);
  muetReset();
  muet('encore', 'image:ciel');
  expect(console.warn).toHaveBeenCalledTimes(2);
});

test.each([
  ['a text', 'simple texte', 'simple texte'],
  ['nothing', undefined, 'undefined'],
  ['null', null, 'null'],
  ['an error without a message', { message: null, toString: (): string => 'objet' }, 'objet'],
])('%s is recorded', (_nom, valeur, message) => {
  muet(valeur, 'a');
  expect(muetSites()[0]).toMatchObject({ message, pile: '' });
});

test('a value that cannot be written as text is dropped without a throw', () => {
  // An object without a prototype has no `toString`, so `String` throws inside `muet` before the
  // place is entered in the list.
  expect(() => muet(Object.create(null), 'a')).not.toThrow();
  expect(muetSites()).toEqual([]);
});

test('the noisiest place comes first, ties in order of arrival', () => {
  for (const site of ['a', 'b', 'c', 'c']) muet('x', site);
  expect(muetSites().map((s) => s.site)).toEqual(['c', 'a', 'b']);
});
