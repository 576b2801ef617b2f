/*
 * Checks the measured step against a clock set by hand: the given step, then 8 ms, then 3.992 s
 * cut to 0.1 s.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { creePasMesure } from './pas-mesure';

afterEach(() => vi.restoreAllMocks());

test('a measured step starts with the step that it was given and is capped after a stall', () => {
  const now = vi.spyOn(performance, 'now');
  const pas = creePasMesure();
  now.mockReturnValue(5000);
  expect(pas(1 / 60)).toBe(1 / 60);
  now.mockReturnValue(5008);
  expect(pas(1 / 60)).toBeCloseTo(0.008);
  now.mockReturnValue(9000);
  expect(pas(1 / 60)).toBe(0.1);
});
