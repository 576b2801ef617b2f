/*
 * Checks the pausable clock and the measured step against times set by hand, so that no result
 * hangs on the real clock.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { creeHorlogePause, creePasMesure } from './horloge-pause';

afterEach(() => vi.restoreAllMocks());

test('paused time is taken out once, however often the pause is asked for', () => {
  let t = 10_000;
  const horloge = creeHorlogePause(() => t);
  horloge.pause(true);
  t = 12_000;
  horloge.pause(true);
  expect(horloge.lit()).toBe(10_000);
  t = 13_000;
  horloge.pause(false);
  horloge.pause(false);
  t = 15_000;
  // The pause ran from 10 000 to 13 000, so 15 000 - 3000 = 12 000. The second `pause(false)`
  // finds no open pause and adds nothing.
  expect(horloge.lit()).toBe(12_000);
});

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
