/*
 * Checks the movement figures on seven invented places, one of them repeated.
 */
import { expect, test } from 'vitest';
import { resumeMouvement } from './mouvement';

test('a stopped image and a jolt stand out of an even ride', () => {
  const places = [0, 1, 2, 2, 3, 4, 5];
  // One step of 20 cm breaks the height twice: on rising and on levelling out.
  const hauteurs = [0, 0, 0, 0, 0, 0.2, 0.2];
  const images = places.map((x, i) => ({ x, y: hauteurs[i], z: 0, dt: i === 3 ? 50 : 16 }));
  expect(resumeMouvement(images)).toEqual({
    ...{ av_med: 100, av_min: 0, av_max: 102, figees: 1 },
    ...{ dt_med: 16, dt_pire: 50 },
    ...{ cy_med: 0, cy_max: 20, cy_sup3: 2 },
  });
});
