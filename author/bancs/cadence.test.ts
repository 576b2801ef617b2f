/*
 * Checks the pure parts of the cadence bench on made-up data: no scene, clock or canvas is needed.
 * Most expected values sit at a threshold or follow from a second difference that can be worked
 * out by hand.
 */
import { Quaternion, Vector3 } from 'three';
import { expect, test } from 'vitest';
import { brutalite, comparePixels, suite, tremblement, verdictHorloge } from './cadence';

test('an even pace isn’t abrupt, a single step is', () => {
  expect(brutalite([0, 2, 4, 6, 8])).toEqual({ med: 0, p95: 0, max: 0 });
  expect(brutalite([0, 0, 0, 0, 3, 3, 3, 3]).max).toBe(3);
});

test('a piece that turns evenly doesn’t tremble, whichever quaternion tells its turn', () => {
  const poses: number[][] = [];
  for (let i = 0; i < 9; i++) {
    const q = new Quaternion().setFromAxisAngle(new Vector3(0, 1, 0), 0.001 * i);
    // Negating all four numbers gives the same turn, so suite has to undo it on odd images.
    if (i % 2) q.set(-q.x, -q.y, -q.z, -q.w);
    poses.push(suite(poses.at(-1), new Vector3(0, i, 0), q));
  }
  expect(tremblement(poses)).toEqual({
    ...{ pos_moy_mm: 0, pos_pire_mm: 0, rot_moy_deg: 0, rot_pire_deg: 0 },
  });
  // One place off by 2 mm makes a second difference of 2 × 2 = 4 mm.
  poses[4][0] = 0.002;
  expect(tremblement(poses).pos_pire_mm).toBe(4);
});

test('changed pixels are counted and placed; noise isn’t', () => {
  const [W, H] = [32, 18];
  const image = (x: number, y: number, v: number): Uint8ClampedArray => {
    const px = new Uint8ClampedArray(4 * W * H);
    px[4 * (y * W + x)] = v;
    return px;
  };
  const { r, compare } = comparePixels(W, H);
  compare(image(0, 0, 0), image(31, 17, 12));
  expect(r).toMatchObject({ total: 0, ecart_max: 12 });
  compare(image(0, 0, 0), image(30, 16, 13));
  expect(r).toMatchObject({ total: 1, pire: 1, x0: 30, x1: 30, y0: 16, y1: 16 });
  // Pixel (30, 16) of 32 × 18 falls in column 15 and row 8, the last cell.
  expect(r.carte.at(-1)).toBe(1);
});

test.each([
  [60, 61, 9, 1, 'à-coup'],
  [60, 20, 3, 1, 'calage bascule'],
  [144, 8, 0, 1, 'pas en cause'],
  [60, 17, 0, 1, 'horloge stable'],
])('at %d Hz, worst image %d ms, %d switches: %s %s', (hz, pire, bascules, cale, dit) => {
  expect(verdictHorloge(hz, pire, bascules, cale)).toContain(dit);
});
