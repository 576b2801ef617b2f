/*
 * Feeds signed gaps to the jolt and records the classes it adds to a stub element; the steps share
 * the module's remembered side, so their order matters.
 */
import { expect, test, vi } from 'vitest';
import { coupChrono, coupChronoReset } from './chrono-coup';

test('the time jolts at each change of side, not around the record nor for the first side', () => {
  const coups: string[] = [];
  const classList = { add: (c: string) => coups.push(c), remove() {} };
  vi.stubGlobal('document', { getElementById: () => ({ classList }) });
  const suit = (...ecarts: number[]) => ecarts.forEach(coupChrono);
  // 0.149 is still under the 0.15 threshold; 0.4 makes the change.
  suit(-0.9, -0.4, -0.05, 0.05, Number.NaN, 0.149, 0.4, 0.9, 0.05, -0.05);
  expect(coups).toEqual(['chrGagne']);
  suit(-0.15, -0.8);
  expect(coups).toEqual(['chrGagne', 'chrPerd']);
  coupChronoReset();
  suit(0.9);
  expect(coups).toHaveLength(2);
});
