/*
 * Checks what placed objects stop, on models built from plain boxes. A test places one model at a
 * fixed map place, has contacts and obstacle grids rebuilt, then probes points some metres away
 * for a hit. The tables of objects, models and obstacles are shared with the game code, so they
 * are emptied between tests.
 */
import { BoxGeometry, Group, Mesh } from 'three';
import { afterEach, beforeAll, beforeEach, expect, test } from 'vitest';
import { worldMeters } from '../../commun/coordonnees';
import { edCustomTmpl, editObjects } from '../../etat/etat-objets';
import { hitObstacleAt } from '../../ride/chocs/collision';
import { buildObstacleGrid, OBSTACLES } from '../../ride/chocs/obstacles';
import { mesureAltitudes } from '../../terrain/hauteurs/elevation';
import { edPlaceRec } from './assise-objets';
import { contactsPoses } from './objets-contacts';
import { spawnEditorObject } from './objets-poses';

beforeAll(mesureAltitudes);

const LIEU = { u: 0.4, v: 0.62 };
type Boite = [nom: string, taille: [number, number, number], y?: number, z?: number];

/**
 * The model is stored under its path without `glb:`, while the record has the prefix. A box given
 * no y stands with its foot at 0.
 */
function pose(type: string, boites: Boite[], r = 0, s = 1) {
  const modele = new Group();
  for (const [nom, taille, y = taille[1] / 2, z = 0] of boites) {
    const mesh = new Mesh(new BoxGeometry(...taille));
    mesh.name = nom;
    mesh.position.set(0, y, z);
    modele.add(mesh);
  }
  edCustomTmpl.set(type, modele);
  return spawnEditorObject({ t: `glb:${type}`, ...LIEU, r, s })!;
}

/**
 * The grids are built from `OBSTACLES`, so contacts have to be registered first.
 */
function mesure(): void {
  contactsPoses();
  buildObstacleGrid();
}

/** Is there something to hit so many metres from the object? */
const touche = (dx: number, dz: number, alt = 0.2): boolean =>
  hitObstacleAt(LIEU.u + dx / worldMeters, LIEU.v + dz / worldMeters, alt) !== null;

beforeEach(() => {
  OBSTACLES.length = 0;
});
afterEach(() => {
  editObjects.length = OBSTACLES.length = 0;
  edCustomTmpl.clear();
});

test.each([0, 0.8])('a house turned by %f stops at its walls, not at the snow of its roof', (r) => {
  const rec = pose(
    'Chalet-09.glb',
    [
      ['mur', [8, 6, 10]],
      ['neige', [12, 1, 14], 6],
    ],
    r,
  );
  mesure();
  expect([rec.box?.hx, rec.box?.hz, rec.h]).toEqual([4, 5, 6].map((m) => expect.closeTo(m, 4)));
  // The heading turns the model's +X to (cos r, -sin r) and its +Z to (sin r, cos r). The walls
  // reach 4 m along X, so 3.9 m hits and 4.1 m misses; the snow would reach 6 m.
  const [c, s] = [Math.cos(r), Math.sin(r)];
  expect(touche(3.9 * c, -3.9 * s)).toBe(true);
  expect(touche(4.1 * c, -4.1 * s)).toBe(false);
  expect(touche(4.9 * s, 4.9 * c)).toBe(true);
});

test('what is measured follows an object that was seated anew, and is there once', () => {
  const rec = pose('Rocks-neige-01.glb', [['pierre', [4, 2, 3]]]);
  mesure();
  rec.u += 10 / worldMeters;
  edPlaceRec(rec);
  mesure();
  // Measuring twice leaves one record, as `contactsPoses` drops those it registered before.
  expect(OBSTACLES).toHaveLength(1);
  expect([touche(0, 0), touche(10, 0)]).toEqual([false, true]);
});

test.each([
  ['Drapeau-plume.glb', [0.95, 3.4, 0.1]],
  ['rpgpp_lt_wood_path_01a.glb', [3, 0.1, 1]],
  ['Nuage-01.glb', [9, 3, 9]],
  ['Kicker.glb', [4, 2, 8]],
] as [string, Boite[1]][])('%s stops nothing', (type, taille) => {
  pose(type, [['corps', taille]]);
  mesure();
  expect(touche(0, 0)).toBe(false);
});

test('a snowy bush gives way to a sled that flies over it, and rustles', () => {
  pose('Arbuste-neige.glb', [['corps', [0.9, 0.7, 0.9]]]);
  mesure();
  // The bush is 0.7 m high, yet a sled at 1.3 m still touches it.
  expect([touche(0, 0, 1.3), touche(0, 0, 1.5), touche(1, 0, 0)]).toEqual([true, false, false]);
  expect(OBSTACLES[0].son).toBe('sapin');
});

test('a start arch stops the sled at its posts alone', () => {
  const poteau = (z: number): Boite => ['poteau', [1, 8, 1], 4, z];
  pose('arche-depart.glb', [poteau(-8), poteau(8), ['poutre', [1, 1, 18], 8]], 0.5);
  mesure();
  // Only corners less than 2 m above the ground count as posts, so the beam at 8 m adds nothing
  // between them.
  const le = (z: number): boolean => touche(z * Math.sin(0.5), z * Math.cos(0.5));
  expect([-8, -6.5, 0, 6.5, 8].map(le)).toEqual([true, false, false, false, true]);
  expect(OBSTACLES.map((o) => o.son)).toEqual(['poteau', 'poteau']);
});
