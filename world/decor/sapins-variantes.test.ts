import { expect, test } from 'vitest';
import { sapinVarianteIndex, sapinVariantePosee } from './sapins-variantes';

// A tree that changed its kind between two starts would be another mountain.
test('one tree in three is a beech, always the same', () => {
  expect([0, 1, 2, 3, 4, 5].map(sapinVarianteIndex)).toEqual([0, 0, 1, 0, 0, 1]);
  expect(sapinVariantePosee(0.5, 0.5)).toBe(0);
  expect(sapinVariantePosee(0.25, 0.75)).toBe(1);
  expect(sapinVariantePosee(0, 0)).toBe(1);
});
