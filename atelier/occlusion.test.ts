/*
 * Measures the hidden sky at three points of a house made of two boxes.
 */
import { BoxGeometry } from 'three';
import { expect, test } from 'vitest';
import { occlusion } from './occlusion';

test('a roof hides the sky from the wall below it, not from itself', () => {
  const forme = (x: number, y: number, z: number, haut: number) =>
    new BoxGeometry(x, y, z).translate(0, haut, 0).toNonIndexed().getAttribute('position').array;
  // The walls end at x = 2 and y = 3; the roof slab on them overhangs by 2.
  const maison = Float32Array.from([...forme(4, 3, 4, 1.5), ...forme(8, 0.2, 8, 3.1)]);
  const places = Float32Array.from([2, 2.9, 0, 2, 0.1, 0, 0, 3.2, 0]);
  const normales = Float32Array.from([1, 0, 0, 1, 0, 0, 0, 1, 0]);
  const [sousToit, pied, toit] = occlusion(maison, { places, normales });
  expect(sousToit).toBeGreaterThan(0.8);
  expect(pied).toBeLessThan(0.6);
  // Exactly 0, as nothing stands above the roof's top.
  expect(toit).toBe(0);
});
