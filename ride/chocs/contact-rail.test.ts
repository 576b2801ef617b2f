/*
 * Tests rail contact first as plain geometry, in metres around the rail's middle, then as whole
 * sled steps. For the latter, a rail is put into the object list, the rail list and the grid
 * before each test, and a step goes through `hitObstacleAt` to the response that changes the sled.
 * The height of the rail's top comes from a shared mutable value, so a test can bury the rail.
 */
import { beforeEach, expect, test, vi } from 'vitest';

const sommet = vi.hoisted(() => ({ y: 0.8 as number | null }));
vi.mock('../../terrain/dessin/sol-dessine', () => ({ hDessine: () => 0 }));
vi.mock('../figures/rails', async (vrai) => ({
  ...(await vrai<object>()),
  railDessus: () => sommet.y,
}));

import { Group } from 'three';
import { lugeEcrite as e } from '../../etat/etat-luge';
import { editObjects } from '../../etat/etat-objets';
import { RAILS } from '../figures/rails';
import { lugePosee } from '../glisse/remise-luge';
import { hitObstacleAt } from './collision';
import { contactRail, contactRailRepond, empriseRailExpose } from './contact-rail';
import { buildObstacleGrid } from './obstacles';

/** Along z, 20 m long and 2 m wide. */
const rail = { cap: 0, demiLong: 10, demiLargeur: 1 };

// With no `rayon`, a face lies at half the width plus 1 mm: 1 + 0.001 = 1.001.
test.each([
  ['from the side', [-3, 2, 0, 3], { x: -1.001, z: 3, nx: -1 }],
  ['across it in one step', [-3, 0, 3, 0], { x: -1.001, nx: -1 }],
  ['at its end', [0.2, -12, 0.2, -9], { x: 0.2, z: -10.001, nz: -1 }],
  ['from inside, by the nearest face', [0.9, 0, 0.8, 1], { x: 1.001, z: 1, nx: 1 }],
  ['from inside, on its way out', [0.9, 0, 1.1, 0], null],
  ['past it', [-3, 0, -3, 9], null],
])('a move that meets a rail %s', (_nom, [x0, z0, x, z], attendu) => {
  const c = contactRail(rail, x0, z0, x, z);
  if (!attendu) expect(c).toBeNull();
  for (const [cle, valeur] of Object.entries(attendu ?? {})) {
    expect(c?.[cle as keyof typeof c], cle).toBeCloseTo(valeur, 6);
  }
});

// The top is more than 0.1 m above the snow where 0.1 * le + 0.4 > 0.1, so from le = -3 to the end
// at 10.
test('only what stands out of the snow blocks', () => {
  const expose = empriseRailExpose(rail, (le) => 0.1 * le + 0.4);
  expect(expose!.decalage - expose!.demiLong).toBeCloseTo(-3, 2);
  expect(expose!.decalage + expose!.demiLong).toBeCloseTo(10, 2);
  expect(empriseRailExpose(rail, () => 0.09)).toBeNull();
});

beforeEach(() => {
  editObjects.length = RAILS.length = 0;
  const root = new Group();
  const place = { u: 0.5, v: 0.5, scale: 1, rotY: 0, sink: 0, tilt: 0, roll: 0 };
  const rec = { type: 'glb:rail-01.glb', rad: 12, root, ...place };
  editObjects.push(rec);
  RAILS.push({ ...rail, rec, u: 0.5, v: 0.5, haut: 0.8, dessus: 0.8 });
  buildObstacleGrid();
});

/** One step of 0.4 m toward `cap` that ends inside the rail's side. */
function arrive(cap: number, alt: number) {
  // Starts 1.5 m beside the axis, outside the widened face at 1.33 m.
  lugePosee(0.5 - 1.5 / 5000, 0.5, cap);
  e.s = 0.5;
  e.ry = alt;
  e.rx += (0.4 * Math.sin(cap)) / 5000;
  e.rz += (0.4 * Math.cos(cap)) / 5000;
  return hitObstacleAt(e.rx, e.rz, alt);
}

test('at a slant the sled runs on along the rail with the speed that it has that way', () => {
  const o = arrive(0.6, 0)!;
  contactRailRepond(o);
  expect(e.s).toBeCloseTo(0.5 * Math.cos(0.6), 6);
  expect(e.tyaw).toBeCloseTo(0, 6);
  expect((e.rx - 0.5) * 5000).toBeCloseTo(-1.331, 3);
  expect(hitObstacleAt(e.rx, e.rz, 0)).toBeNull();
});

// 0.61 is just above the limit of 0.8 - 0.2 = 0.6.
test('square-on it stops; near the top it rides over; a buried rail is no wall', () => {
  contactRailRepond(arrive(Math.PI / 2, 0)!);
  expect(e.s).toBe(0);
  expect(arrive(Math.PI / 2, 0.61)).toBeNull();
  sommet.y = null;
  expect(arrive(Math.PI / 2, 0)).toBeNull();
  sommet.y = 0.8;
});
