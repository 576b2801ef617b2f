/*
 * Checks heights from the recipe, as no baked ground is injected here, and the filter through
 * which stored settings for the far ranges pass.
 */
import { beforeAll, expect, test } from 'vitest';
import { genFeatures } from '../formes/terrain-features';
import { elevAt, hU, maxE, mesureAltitudes, minE } from './elevation';
import { LOINTAIN, lointainDepuis, recetteSol } from './recette';

// Landforms come first, since measuring reads them through `elevAt`; `hU` needs the measured
// `minE`.
beforeAll(() => {
  genFeatures();
  mesureAltitudes();
});

test('summit, foot and everything between are finite and in range', () => {
  expect(elevAt(0.5, 0.5)).toBe(700);
  expect(minE).toBeGreaterThanOrEqual(0);
  expect(maxE).toBeGreaterThanOrEqual(700);
  // Walks 47 columns from -1.8 to 2.8, far outside the play square of 0 to 1.
  for (let k = 0; k < 2000; k++) {
    const h = elevAt(-1.8 + (k % 47) * 0.1, -1.8 + Math.floor(k / 47) * 0.11);
    expect(h).toBeGreaterThanOrEqual(0);
    expect(h).toBeLessThan(1700);
  }
});

test('the play height repeats its edge outside the square', () => {
  expect(hU(-0.3, 0.4)).toBe(hU(0.001, 0.4));
});

test('the far ranges stand where they always stood', () => {
  // `LOINTAIN` is passed directly, so stored settings can't shift these numbers. From radius 2 on,
  // cone and landforms add nothing.
  const rangee = (r: number): number => recetteSol(0.5 + r / 2, 0.5, LOINTAIN);
  expect(rangee(2)).toBeCloseTo(582.07, 2);
  expect(rangee(3)).toBeCloseTo(187.27, 2);
  expect(rangee(4)).toBeCloseTo(1206.73, 2);
});

test.each([
  ['nothing', undefined],
  ['a text', 'start'],
  ['a list', [1, 2]],
  ['values of other types', { start: '1.2', spread: null, hillw: { a: 1 } }],
  ['values that would tear the ground', { spread: 0, height: 1e300, rot: Infinity, f: -3 }],
])('stored ranges: %s leaves the defaults', (_nom, lu) => {
  // Each value is judged alone: `spread` 0 lies below its minimum of 0.05.
  expect(lointainDepuis(lu)).toEqual(LOINTAIN);
});

test('one usable stored value changes that value alone', () => {
  expect(lointainDepuis({ start: 1.2, autre: 5 })).toEqual({ ...LOINTAIN, start: 1.2 });
});
