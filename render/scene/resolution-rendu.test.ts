/*
 * Pins the cycle of resolution steps, which wraps from 0.55 to 1, and the index of the nearest
 * step, counted from the coarsest.
 */
import { expect, test } from 'vitest';
import { indiceResolution, resolutionSuivante } from './resolution-rendu';

test.each([
  [1, 0.85],
  [0.7, 0.55],
  [0.55, 1],
  [0.4, 1],
])('after %d comes %d', (valeur, suivante) => {
  expect(resolutionSuivante(valeur)).toBe(suivante);
});

test.each([
  [0.4, 0],
  [0.9, 2],
  [1, 3],
])('%d stands nearest to step %d', (valeur, indice) => {
  expect(indiceResolution(valeur)).toBe(indice);
});
