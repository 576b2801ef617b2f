/*
 * Checks that a stored place counts only if its first three entries are numbers no farther than 10
 * from zero; otherwise the default stands.
 */
import { expect, test, vi } from 'vitest';
import { readPositionLugeur } from './models-lugeur';

test.each([
  ['a place', '[1,-2,0.5]', [1, -2, 0.5]],
  ['one out of sight', '[1e6,0,0]', [-0.24, -0.42, 0]],
  ['half a place', '[1,2]', [-0.24, -0.42, 0]],
  ['text', '["1","2","3"]', [-0.24, -0.42, 0]],
])('the rider sits where the store says: %s', (_nom, place, voulue) => {
  vi.stubGlobal('localStorage', { getItem: () => `{"rider":${place}}` });
  // The store names no place for the sled, which therefore keeps its default.
  expect(readPositionLugeur('tobrik')).toEqual({ luge: [-0.04, -0.06, 0], rider: voulue });
});
