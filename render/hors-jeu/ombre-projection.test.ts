import { Matrix4 } from 'three';
import { expect, test } from 'vitest';
import { boiteAuSol, projetteAuSol, silhouetteAuSol } from './ombre-projection';

test.each([
  ['6 m high under a moon of 45°', 6, 100, 6],
  ['cut where the shadow ends on the ground', 6, 4, 4],
  ['below the base', -1, 100, 0],
])('%s', (_nom, y, kFin, glisse) => {
  expect(projetteAuSol([[10, y, 20]], 1, 0, 1, kFin, 0)).toEqual([[10 - glisse, 20]]);
});

test('a turned object stands on its lowest point in the world', () => {
  const couche = new Matrix4().makeRotationZ(Math.PI / 2).elements;
  // A post of 4 m laid flat: no part of it is higher than its own thickness.
  const sol = boiteAuSol(couche, [0, 0, 0], [0.5, 4, 0.5], 0, 1, 1, 100);
  expect(Math.min(...sol.map(([, z]) => z))).toBeCloseTo(-0.5);
  expect(silhouetteAuSol(couche, [0, 0, 0, 1, 1, 1, 2, 2], 0, 1, 1, 100)).toBeNull();
});
