// Sled and rider as drawn, on ground of one's own.
import { Group, Vector3 } from 'three';
import { beforeEach, expect, test, vi } from 'vitest';

const monde = vi.hoisted(() => ({ sol: (_x: number, _z: number): number => 0 }));
vi.mock('../../terrain/dessin/sol-dessine', () => ({
  _hDessine: (u: number, v: number) => monde.sol((u - 0.5) * 5000, (v - 0.5) * 5000),
}));
vi.mock('../modeles/glb-requete', () => ({
  __riderPrefetch: new Map(),
  requeteGlb: async () => new Response('', { status: 404 }),
}));
const { _crMsg } = vi.hoisted(() => ({ _crMsg: vi.fn() }));
vi.mock('../../ui/hud/message', () => ({ _crMsg }));

import { etatJeu } from '../../commun/etat-jeu';
import { etatVue } from '../../render/scene/scene';
import { etatEnfoncement } from '../appuis/enfoncement';
import { lugeEcrite as e } from '../glisse/etat-luge';
import { lugePosee } from '../glisse/remise-luge';
import { calibreEnfoncement } from './assise-luge';
import { lugeAffichee } from './luge-affichee';
import { buildRider, etatLugeur } from './lugeur';

const { rider } = etatVue;
/** Height in metres of the sled. */
const LUGE_M = 0.4;
const PENTE_25 = Math.tan((25 * Math.PI) / 180);

function images(n: number): void {
  for (let i = 0; i < n; i++) {
    Object.assign(etatVue, { _RX: e.rx, _RZ: e.rz, _RY: e.ry, _RYAW: e.ryaw });
    lugeAffichee(1 / 60);
  }
}

function pose(sol: (x: number, z: number) => number, cap = 0): void {
  monde.sol = sol;
  lugePosee(0.5, 0.5, cap);
  etatLugeur.riderRig = new Group();
  etatJeu.paused = false;
  rider.rotation.set(0, 0, 0);
}

beforeEach(() => {
  calibreEnfoncement(LUGE_M);
  etatEnfoncement._sinkDamLisse = 0;
});

test.each([
  ['before the start', false, 0, 0, 0.048],
  ['on groomed snow', true, 1, 0, 0.16],
  ['in powder', true, 0, 0, 0.85 * LUGE_M],
  ['in powder down a steep slope', true, 0, PENTE_25, 0.85 * LUGE_M],
])('%s', (_nom, started, damee, pente, profondeur) => {
  pose((_x, z) => -z * pente);
  e.started = started;
  etatEnfoncement._sinkDamLisse = damee;
  images(120);
  expect(-rider.position.y).toBeCloseTo(profondeur, 3);
});

test('a ridge between the runners carries the sled', () => {
  pose((x) => Math.max(0, 0.3 - Math.abs(x)));
  images(60);
  expect(rider.position.y).toBeGreaterThan(0.25);
});

test('start, take-off and landing sink it in and out without a jolt', () => {
  pose(() => 0);
  images(60);
  let avant = rider.position.y;
  const lisse = (change: Partial<typeof e>): void => {
    Object.assign(e, change);
    for (let i = 0; i < 60; i++) {
      images(1);
      expect(Math.abs(rider.position.y - avant)).toBeLessThan(0.06);
      avant = rider.position.y;
    }
  };
  lisse({ started: true, s: 0.3 });
  lisse({ airborne: true });
  expect(avant).toBeCloseTo(0, 3);
  lisse({ airborne: false });
  expect(avant).toBeLessThan(-0.2);
});

test('it follows the slope, leans into the turn, and a pause holds it', () => {
  pose((_x, z) => -z * PENTE_25);
  images(120);
  expect(rider.rotation.x).toBeCloseTo(Math.atan(PENTE_25), 2);
  const dessus = (): Vector3 => new Vector3(0, 1, 0).applyQuaternion(rider.quaternion);
  e.lastSteer = 1;
  images(20);
  // Heading +z, the rider's right is -x.
  expect(dessus().x).toBeLessThan(-0.3);
  const tenu = dessus();
  etatJeu.paused = true;
  e.lastSteer = -1;
  images(20);
  expect(dessus()).toEqual(tenu);
});

test('without its files a silhouette lies on the snow, and the player is told', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  pose(() => 5);
  etatLugeur.riderRig = null;
  await buildRider();
  e.started = true;
  images(60);
  expect(rider.children).toHaveLength(1);
  expect(rider.position.y).toBe(5);
  expect(_crMsg.mock.lastCall?.[0]).toMatch(/silhouette de secours/);
});
