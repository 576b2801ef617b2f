/*
 * Flies a sled straight over obstacles and checks how many count as cleared and how many metres
 * they pay. Each flight refills the shared obstacle list, rebuilds the grid that the sweep
 * searches, resets sled and counters, then steps along. Placed objects must be in `editObjects`
 * before the flight, since the grid is built at its start.
 */
import { beforeEach, expect, test, vi } from 'vitest';

vi.mock('../../terrain/dessin/sol-dessine', () => ({ hDessine: () => 0 }));
vi.spyOn(console, 'log').mockImplementation(() => {});

import { lugeEcrite as e } from '../../etat/etat-luge';
import { editObjects, type recObjet } from '../../etat/etat-objets';
import type { ObstacleRecord } from '../chocs/formes-chocs';
import { buildObstacleGrid, OBSTACLES } from '../chocs/obstacles';
import { lugePosee } from '../glisse/remise-luge';
import { trickCasse } from './chaine-tricks';
import { gapMaj } from './gap-balayage';
import { etatGap, gapRaz } from './gap-jeu';

/**
 * Metres from the middle of the map to map units: 20 m gives 0.504.
 */
const carte = (m: number): number => m / 5000 + 0.5;

type Cercle = Partial<Omit<ObstacleRecord, 'u' | 'v'>> & { z: number; x?: number };

/** Flies 40 m straight over `cercles`, `alt` metres up. */
function survole(alt: number, ...cercles: Cercle[]): void {
  OBSTACLES.length = 0;
  for (const { x = 0, z, ...o } of cercles) {
    OBSTACLES.push({ u: carte(x), v: carte(z), rad: 1, h: 1, son: 'rocher', ...o });
  }
  buildObstacleGrid();
  lugePosee(0.5, 0.5, 0);
  gapRaz();
  e.started = e.airborne = true;
  e.ry = alt;
  // Steps of 0.65 m stay under the 5 m that count as a move, and each is split into two looks.
  for (let z = 0.65; z < 40; z += 0.65) {
    e.prevV = e.rz;
    e.rz = carte(z);
    gapMaj();
  }
}

beforeEach(() => {
  editObjects.length = 0;
});

const TRONC = { u: 0.5, v: carte(20), L: 6, ep: 0.9, ca: Math.SQRT1_2, sa: Math.SQRT1_2 };
const tronc = (x: number, z: number): Cercle =>
  ({ x, z, rad: 0.45, h: 0.8, son: 'sapin', tronc: TRONC }) as Cercle;
/**
 * Middles lie 1.41 m apart, less than two radii of 1 m, so the five join into one barrier.
 */
const filet = (i: number): Cercle => ({ x: i - 2, z: 18 + i, filet: true, h: 1.5 });

test.each<[string, number, Cercle[], number, number]>([
  ['a rock close below pays its width', 2, [{ z: 20 }], 1, 2],
  ['a high one its height', 6, [{ z: 20, h: 5 }], 1, 5],
  ['a huge one 12 m', 4, [{ z: 20, rad: 10, h: 3 }], 1, 12],
  ['one far below pays nothing', 3.7, [{ z: 20 }], 0, 0],
  ['one that hardly shows is none', 1, [{ z: 20, h: 0.1 }], 0, 0],
  ['one beside the way neither', 2, [{ z: 20, x: 1.5 }], 0, 0],
  [
    'trees never count',
    4,
    [
      { z: 20, tree: true, h: 3 },
      { z: 10, son: 'sapin', h: 3 },
    ],
    0,
    0,
  ],
  ['a log is one, over however many of its circles', 2, [tronc(0, 20), tronc(0.5, 20.5)], 1, 0.9],
  ['so is a row of nets that touch, crossed at a slant', 2, [0, 1, 2, 3, 4].map(filet), 1, 2],
])('%s', (_nom, alt, cercles, n, m) => {
  survole(alt, ...cercles);
  expect([etatGap.gapN, etatGap.gapM]).toEqual([n, m]);
});

// Obstacles count as passed before the height margin is checked, so the second makes two, over the
// limit of one.
test('a flight over two obstacles clears none, even when the first was far below', () => {
  survole(2, { z: 10 }, { z: 25 });
  expect([etatGap.gapN, etatGap.gapBigAir]).toEqual([0, true]);
  survole(3.7, { z: 10 }, { z: 25, h: 3 });
  expect([etatGap.gapN, etatGap.gapBigAir]).toEqual([0, true]);
});

test('a placed object is cleared over its own box, turned as it stands', () => {
  const box = { hx: 6, hz: 1 };
  const chalet = { type: 'glb:Chalets/Chalet-02.glb', scale: 1, rotY: 0, h: 3, box };
  const pose = (x: number, rotY: number) =>
    editObjects.splice(0, 9, { ...chalet, u: carte(x), v: carte(20), rotY } as recObjet);
  pose(5, 0);
  survole(4);
  expect([etatGap.gapN, etatGap.gapM]).toEqual([1, 3]);
  // Unturned, the sled is 5 m along the 6 m half-length; a quarter turn sets those 5 m against the
  // 1 m half-width.
  pose(5, Math.PI / 2);
  survole(4);
  expect(etatGap.gapN).toBe(0);
});

test('a hit forgets what was cleared, and nothing more counts in that flight', () => {
  survole(2, { z: 20 });
  trickCasse();
  // Puts the sled back over the same rock: had the hit only cleared the keys, it would count
  // again.
  e.prevV = carte(19.5);
  e.rz = carte(20);
  gapMaj();
  expect(etatGap.gapN).toBe(0);
});
