import { expect, test } from 'vitest';
import { moonDir } from '../render/ciel/lumiere-nuit';
import { compteVus, creeForme, poseCasteurs, regardsCiel, regardsLune } from './ombres-tuile';

/** A post 10 m high and 2 m wide, open at its foot, as a list of corners. */
const POTEAU = (() => {
  const [a, b, c, d] = [
    [-1, -1],
    [1, -1],
    [1, 1],
    [-1, 1],
  ];
  const mur = ([x, z]: number[], [u, w]: number[]) => [
    ...[x, 0, z, u, 0, w, u, 10, w],
    ...[x, 0, z, u, 10, w, x, 10, z],
  ];
  const toit = [a, b, c, a, c, d].flatMap(([x, z]) => [x, 10, z]);
  return new Float32Array([mur(a, b), mur(b, c), mur(c, d), mur(d, a), toit].flat());
})();

const N = 64;
const options = { pas: 0.5, cellule: 0.15, biais: 0.05 };

/** Share of `regards` that reaches a place of level ground around a post at 0, 0. */
function autour(regards: ReturnType<typeof regardsLune>, y = 0) {
  const sol = new Float32Array(N * N).fill(y);
  const poteau = poseCasteurs(
    [creeForme(POTEAU)],
    new Float32Array([0, 1, 0, 0, 0, 1, 0, 0, 0, 1, 0, y, 0]),
  );
  const vus = compteVus(poteau, sol, N, -16, -16, regards, options);
  return (x: number, z: number) =>
    vus[Math.floor((z + 16) * 2) * N + Math.floor((x + 16) * 2)] / regards.length;
}

// Wherever the mountain is high, the shadow must fall in the same place.
test.each([0, 900])('a post of 10 m throws 10 m of shadow away from the moon, at %i m', (y) => {
  const part = autour(regardsLune(moonDir), y);
  const plat = Math.hypot(moonDir.x, moonDir.z);
  const vers = (m: number) => part((-m * moonDir.x) / plat, (-m * moonDir.z) / plat);
  expect([3, 6, 9].map(vers)).toEqual([0, 0, 0]);
  expect([-3, 12, 14].map(vers)).toEqual([1, 1, 1]);
  // Soft where the top's shadow ends, sharp at the foot.
  expect(part(6, 0)).toBe(1);
});

test('a post hides more of the sky at its foot than farther away', () => {
  const part = autour(regardsCiel());
  const [pres, loin] = [part(1.5, 0), part(12, 0)];
  expect(pres).toBeGreaterThan(0.4);
  expect(pres).toBeLessThan(0.75);
  expect(loin).toBeGreaterThan(0.93);
});
