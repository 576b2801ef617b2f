/*
 * Checks that the shared sparkle switch follows the state of the sled, and that a material takes
 * the sparkle once.
 */
import { MeshStandardMaterial } from 'three';
import { afterEach, expect, test } from 'vitest';
import { lugeEcrite } from '../../etat/etat-luge';
import { applySnowSparkleObjet, sparkU, updateSnowSparkle } from './neige-eclats';

afterEach(() => {
  lugeEcrite.started = false;
});

test('snow sparkles from the first move of a run until the next start', () => {
  const vus = [false, true, false].map((started) => {
    lugeEcrite.started = started;
    updateSnowSparkle();
    return sparkU.on.value;
  });
  expect(vus).toEqual([0, 1, 0]);
});

test('an object sparkles once, and trees have a program of their own', () => {
  const toit = new MeshStandardMaterial();
  const sapin = new MeshStandardMaterial();
  applySnowSparkleObjet(toit);
  const cle = toit.customProgramCacheKey();
  // The first call has marked the material, so this one returns before it grafts anything. Trees
  // get other GLSL, hence the different key expected below.
  applySnowSparkleObjet(toit, true);
  applySnowSparkleObjet(sapin, true);
  expect(toit.customProgramCacheKey()).toBe(cle);
  expect(sapin.customProgramCacheKey()).not.toBe(cle);
});
