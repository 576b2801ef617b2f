/*
 * Holds the night's light, the moon's direction, the snow bounce and the valley haze to worked
 * numbers. The lights are shared module state, so a reset follows each test.
 */
import { MathUtils } from 'three';
import { afterEach, expect, test } from 'vitest';
import { etatVue } from '../../etat/etat-vue';
import { opaciteBrumeVallee } from './brume-vallee';
import { NUANCIER_OMBRES } from './eclairage-nuit';
import {
  applyNight,
  etatNuit,
  hemiLight,
  moonDir,
  moonLight,
  rebondNeigeApplique,
  setMoonIntensity,
} from './lumiere-nuit';

afterEach(() => {
  // NIGHT comes first: setMoonIntensity runs applyNight, which reads it.
  etatNuit.NIGHT = 0.2;
  setMoonIntensity(1.4);
  rebondNeigeApplique(1);
});

// At 0.2 the factor is 0.8² = 0.64, so 0.34 gives 0.2176 and 1.4 gives 0.896; the background stops
// at 0.02.
test.each([
  ['whole light', 0, 0.34, 1.4, 1],
  ['the usual night', 0.2, 0.2176, 0.896, 0.64],
  ['black night', 1, 0, 0, 0.02],
])('%s', (_nom, nuit, ciel, lune, fond) => {
  etatNuit.NIGHT = nuit;
  applyNight();
  expect(hemiLight.intensity).toBeCloseTo(ciel);
  expect(moonLight.intensity).toBeCloseTo(lune);
  expect(etatVue.scene.backgroundIntensity).toBeCloseTo(fond);
});

test('the moon stands 45° high, in its written heading', () => {
  expect(MathUtils.radToDeg(Math.asin(moonDir.y))).toBeCloseTo(45);
  expect(moonDir.x).toBeCloseTo(0.33391, 4);
  expect(moonDir.z).toBeCloseTo(0.6233, 4);
});

test('every dosage gives the same light in all', () => {
  for (const { ciel, lune } of NUANCIER_OMBRES) expect(ciel + lune).toBeCloseTo(1.74);
});

// At 1 the bounce is brighter than white in every channel, which the hex text cuts to #ffffff; the
// call without a value keeps the stored share.
test.each([
  [2, 1, '#ffffff'],
  [-1, 0, '#2a1d52'],
])('snow bounce %s is held to %s', (v, k, sol) => {
  expect(rebondNeigeApplique(v)).toEqual({ k, sol });
  expect(rebondNeigeApplique()).toEqual({ k, sol });
});

test.each([
  ['near', 0, 220, 0],
  ['far and low', 0, 900, 0.72],
  ['far and high', 260, 5000, 0],
])('valley haze: %s', (_nom, altitude, distance, attendu) => {
  expect(opaciteBrumeVallee(altitude, distance)).toBeCloseTo(attendu);
});
