/*
 * Checks the loudness meter, and the scaling built on it, with two-second sines.
 */
import { expect, test } from 'vitest';
import { ajoute, aLaSonie, db, type Son, son, sonie } from './synthese';

const sinus = (hz: number, niveau: number): Son =>
  son(2, (t) => db(niveau) * Math.sin(2 * Math.PI * hz * t));

test('loudness: deep notes weigh less, two ears more, and pauses nothing', () => {
  const aigu = sinus(997, -20);
  expect(sonie([aigu])).toBeCloseTo(-23.01, 1);
  expect(sonie([aigu, aigu])).toBeCloseTo(-20, 1);
  expect(sonie([sinus(40, -20)])).toBeLessThan(-25);
  // Two seconds of tone in six: counting the silent blocks would lower the result by about 4.8 dB.
  expect(sonie([ajoute(son(6), aigu)])).toBeCloseTo(-23, 0);
  expect(sonie([aLaSonie(sinus(400, -3), -18)])).toBeCloseTo(-18, 6);
});
