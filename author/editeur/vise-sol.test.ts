/*
 * Checks `viseSol` against the height of the drawn ground, from several heights and angles and
 * once towards the sky. A hit has to lie on the snow and be the first one on the way.
 */
import { Ray, Vector3 } from 'three';
import { beforeAll, expect, test } from 'vitest';

import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { mesureAltitudes } from '../../terrain/hauteurs/elevation';
import { viseSol } from './vise-sol';

beforeAll(mesureAltitudes);

const sol = ({ x, z }: Vector3): number => hDessineXZ(x, z);

test.each([
  ['straight down', 40, [0.001, -1, 0]],
  ['across a slope', 12, [0.9, -0.45, 0.3]],
  ['grazing the snow', 3, [-0.5, -0.36, 0.7]],
  ['from afar', 3000, [0.6, -0.9, -0.5]],
] as const)('%s, the eye meets the first snow on its way', (_nom, haut, [x, y, z]) => {
  // The height is filled in next, from the ground at this very place.
  const oeil = new Vector3(900, 0, 700);
  oeil.y = sol(oeil) + haut;
  const rayon = new Ray(oeil, new Vector3(x, y, z).normalize());
  const point = new Vector3();
  expect(viseSol(rayon, point)).toBe(true);
  expect(point.y).toBeCloseTo(sol(point), 3);
  const loin = point.distanceTo(oeil);
  const p = new Vector3();
  // Samples the way up to half a metre before the hit; 10 cm below the snow is tolerated.
  for (let k = 1; k < 400; k++) {
    rayon.at((k / 400) * (loin - 0.5), p);
    expect(p.y).toBeGreaterThan(sol(p) - 0.1);
  }
});

test('the sky is no snow', () => {
  const rayon = new Ray(new Vector3(0, 5000, 0), new Vector3(0, 0.2, 1).normalize());
  expect(viseSol(rayon, new Vector3())).toBe(false);
});
