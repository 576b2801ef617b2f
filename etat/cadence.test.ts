/*
 * Feeds made-up image lengths to `actualiseCadence` and checks when the steps snap to a whole
 * number.
 */
import { expect, test } from 'vitest';
import { actualiseCadence, creeCadence } from './cadence';

/** What the last of 120 images plays; `bruts` repeats. */
function apres(...bruts: number[]) {
  const cadence = creeCadence();
  for (let i = 0; i < 120; i++) actualiseCadence(cadence, bruts[i % bruts.length], 0.25);
  return cadence;
}

test.each([
  ['60 Hz', [1], true, 1],
  ['59.94 Hz', [1.001], true, 1],
  ['30 Hz', [2], true, 2],
  ['144 Hz', [60 / 144], false, 60 / 144],
  ['50 Hz', [1.2], false, 1.2],
  ['20 Hz, a hiccup each time', [3], false, 3],
])('%s', (_nom, bruts, cale, pas) => {
  const c = apres(...bruts);
  expect(c.cale).toBe(cale);
  expect(c.pas).toBeCloseTo(pas, 3);
});

// The mean, 1.95, is near enough to 2 to snap; only the jitter, far above 0.25, prevents it.
test('a display that alternates between 1 and 3 images of time never snaps', () => {
  expect(apres(1, 2.9).cale).toBe(false);
});

test('after one long stall a steady display snaps again within a second', () => {
  const c = apres(1);
  actualiseCadence(c, 15, 0.25);
  expect(c.cale).toBe(false);
  expect(c.lisse).toBeCloseTo(1);
  let images = 0;
  while (!c.cale && images < 60) {
    actualiseCadence(c, 1, 0.25);
    images++;
  }
  // The stall lifts the jitter to 0.1 × 14 = 1.4, and each image keeps 0.9 of it: 0.259 after 16,
  // 0.233 after 17.
  expect(images).toBe(17);
});
