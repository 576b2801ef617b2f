/*
 * Runs the edge chatter in steps of 1/60 s and samples how much of a jump a lean leaves.
 */
import { expect, test } from 'vitest';
import { avalageFacteur, broutageEtat } from './sensations-luge';

test('an edge near its limit judders faster and faster', () => {
  const etat = { phase: 0, intensite: 0 };
  const coups: number[] = [];
  for (let n = 1; n <= 36; n++) if (broutageEtat(etat, 0.9, 1, 0, 25, 1 / 60)) coups.push(n);
  // At full strength the phase runs at 14 pulses a second, one in about 4.3 steps.
  expect(coups).toEqual([6, 10, 15, 19, 23, 27, 32, 36]);
});

test.each([
  ['hardly loaded', 0.5, 1, 0, 25],
  ['after it has let go', 1.4, 1, 0, 25],
  ['without bite', 0.9, 0.2, 0, 25],
  ['in a skid', 0.9, 1, 0.66, 25],
  ['at a walk', 0.9, 1, 0, 6],
])('an edge is quiet %s', (_nom, charge, bite, skid, v) => {
  // Starts already chattering, so the test sees it die away.
  const etat = { phase: 0, intensite: 0.5 };
  for (let n = 0; n < 60; n++) broutageEtat(etat, charge, bite, skid, v, 1 / 60);
  expect(etat.intensite).toBeLessThan(0.001);
});

test('leaning back swallows a crest', () => {
  expect([0, 0.51, 1].map(avalageFacteur).map((f) => +f.toFixed(2))).toEqual([1, 0.53, 0.06]);
});
