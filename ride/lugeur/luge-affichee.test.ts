// Sled and rider as drawn, on ground of one's own.
import { BoxGeometry, Group, Mesh, Vector3 } from 'three';
import { beforeEach, expect, test, vi } from 'vitest';

/**
 * Factories of vi.mock run before the imports, so what they use has to come from vi.hoisted. Each
 * pose puts its own ground in here.
 */
const monde = vi.hoisted(() => ({ sol: (_x: number, _z: number): number => 0 }));
vi.mock('../../terrain/dessin/sol-dessine', () => ({
  hDessine: (u: number, v: number) => monde.sol((u - 0.5) * 5000, (v - 0.5) * 5000),
  hDessineXZ: (x: number, z: number) => monde.sol(x, z),
}));
// Every model request fails with a 404, which is what drives buildRider to the silhouette in the
// last test.
vi.mock('../modeles/glb-requete', () => ({
  riderPrefetch: new Map(),
  requeteGlb: async () => new Response('', { status: 404 }),
}));
const { crMsg } = vi.hoisted(() => ({ crMsg: vi.fn() }));
vi.mock('../../commun/message', () => ({ crMsg }));

import { etatEnfoncement } from '../../effects/traces/enfoncement';
import { etatJeu } from '../../etat/etat-jeu';
import { lugeEcrite as e, VITESSE_MS } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { glacePosee } from '../../terrain/neige/glace-ici';
import { carteSurface } from '../../terrain/objets/tremplin';
import { majSinkDamee } from '../appuis/enfoncement-suivi';
import { slideDebut } from '../figures/slide';
import { lugePosee } from '../glisse/remise-luge';
import { vstep } from '../vol/pas-vertical';
import { calibreEnfoncement } from './assise-luge';
import { lugeAffichee } from './luge-affichee';
import { addSledNeon } from './luge-aspect';
import { buildRider, etatLugeur } from './lugeur';

const { rider } = etatVue;
/** Height in metres of the sled. */
const LUGE_M = 0.4;
const PENTE_25 = Math.tan((25 * Math.PI) / 180);

/** Runners, whose underside is the origin. */
const patins = new BoxGeometry(0.66, 0.1, 1.3).translate(0, 0.05, 0);

/**
 * Shows the simulation's state as it is, without blending two steps, and draws it `n` times at 60
 * images a second.
 */
function images(n: number): void {
  for (let i = 0; i < n; i++) {
    Object.assign(etatVue, { RX: e.rx, RZ: e.rz, RY: e.ry, RYAW: e.ryaw });
    lugeAffichee(1 / 60);
  }
}

function pose(sol: (x: number, z: number) => number, cap = 0): void {
  monde.sol = sol;
  lugePosee(0.5, 0.5, cap);
  // Without a riderLuge, lugeAffichee skips assiedsLuge and nothing would sink.
  etatLugeur.riderLuge = new Group().add(new Mesh(patins));
  addSledNeon(etatLugeur.riderLuge);
  rider.clear().add(etatLugeur.riderLuge);
  // The pause test ends with the game paused, and a paused sled neither tilts nor sinks.
  etatJeu.paused = false;
  rider.rotation.set(0, 0, 0);
}

beforeEach(() => {
  calibreEnfoncement(LUGE_M);
  etatEnfoncement.sinkDamLisse = 0;
});

// Before the start the bite is 0.16 × 0.3 = 0.048. Powder adds the calibrated 0.4 × 0.85 − 0.16 =
// 0.18 to the full bite, which makes 0.34. An even slope changes nothing, since opposite corners
// average to the height of the middle.
test.each([
  ['before the start', false, 0, 0, 0.048],
  ['on groomed snow', true, 1, 0, 0.16],
  ['in powder', true, 0, 0, 0.85 * LUGE_M],
  ['in powder down a steep slope', true, 0, PENTE_25, 0.85 * LUGE_M],
])('%s', (_nom, started, damee, pente, profondeur) => {
  pose((_x, z) => -z * pente);
  e.started = started;
  etatEnfoncement.sinkDamLisse = damee;
  images(120);
  expect(-rider.position.y).toBeCloseTo(profondeur, 3);
});

test('ice carries it, and its runners hardly cut in', () => {
  glacePosee([{ u: 0.5, v: 0.5, rad: 30 }]);
  pose(() => 0);
  e.started = true;
  for (let i = 0; i < 120; i++) {
    majSinkDamee(1 / 60);
    images(1);
  }
  // The ice outlives the test, so it is taken away before an expectation can fail.
  glacePosee([]);
  expect(-rider.position.y).toBeCloseTo(0.05, 2);
});

test('a ridge between the runners carries the sled', () => {
  pose((x) => Math.max(0, 0.3 - Math.abs(x)));
  images(60);
  // The ridge is 0.3 high under the middle, and a sled that hasn't started cuts 0.048 into it:
  // 0.252 remain.
  expect(rider.position.y).toBeGreaterThan(0.25);
});

test('start, take-off and landing sink it in and out without a jolt', () => {
  pose(() => 0);
  images(60);
  let avant = rider.position.y;
  // `avant` lives outside, so the first image after a change is measured against the last one
  // before it, where a jolt would show.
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

test.each([0, 5, 15])('who jumps at %i km/h keeps his seat above the snow', (kmh) => {
  pose(() => 0);
  // The flight's angle counts only by speed over 8 m/s: nothing at a standstill, 0.17 of it at 5
  // km/h, 0.52 at 15. Unscaled, a slow jump would point the sled almost straight up.
  Object.assign(e, { started: true, tRun: 1, s: kmh / 3.6 / VITESSE_MS, crestPop: 1.12 });
  images(1);
  for (let i = 0, avant = 0; i < 26; i++) {
    vstep(0);
    images(1);
    // The flight lasts 25 steps, and the 26th lands it.
    expect(e.airborne).toBe(i < 25);
    expect(Math.abs(rider.rotation.x)).toBeLessThan(0.6);
    expect(Math.abs(rider.rotation.x - avant)).toBeLessThan(0.25);
    avant = rider.rotation.x;
  }
});

test('sled and body move alike on every screen', () => {
  const suit = (ips: number): number[] => {
    pose((_x, z) => -0.2 * z + Math.sin(z / 8));
    e.started = true;
    // One huge step brings every easing to its goal, so that nothing left from the run before gets
    // into the comparison.
    lugeAffichee(1000);
    const vu: number[] = [];
    for (let i = 1; i <= 3 * ips; i++) {
      // 20 m/s for three seconds, as shares of a map 5000 m wide. Steering sets in after the first
      // second.
      e.rz = 0.5 + (20 * i) / ips / 5000;
      e.ry = monde.sol(0, (e.rz - 0.5) * 5000);
      e.lastSteer = i > ips ? 1 : 0;
      Object.assign(etatVue, { RX: e.rx, RZ: e.rz, RY: e.ry, RYAW: e.ryaw });
      lugeAffichee(1 / ips);
      // Every half second, a whole number of images at 30, 60 and 144, so that equal indices mean
      // equal moments.
      if (i % (ips / 2) === 0) vu.push(rider.rotation.x, rider.rotation.z);
    }
    return vu;
  };
  const juste = suit(60);
  for (const ips of [30, 144]) {
    suit(ips).forEach((v, i) => {
      expect(Math.abs(v - juste[i]), `${ips} images/s, value ${i}`).toBeLessThan(0.035);
    });
  }
});

test.each([
  ['along it', 0, 0, 25],
  ['looking back up it', 180, 0, -25],
  ['across it', 90, 0, 0],
  ['in a nose grind', 0, 1, 25 + 18],
  ['in a five-o', 0, -1, 25 - 18],
])(
  'on a rail that goes down, %s, its lowest point touches the bar',
  (_nom, tourne, grind, pique) => {
    // The ground lies far below, so only the bar can carry the sled.
    pose(() => -9);
    // A bar along +z through the origin, wide enough for the sled.
    const barre = new Mesh(new BoxGeometry(3, 0.2, 30).translate(0, -0.1, 0));
    // The box's top passes through the origin, and this turn lets it fall by 25 degrees towards
    // +z.
    barre.rotation.x = Math.atan(PENTE_25);
    const dessus = carteSurface(barre);
    if (!dessus) throw new Error('no bar');
    const rail = { rec: {}, u: 0.5, v: 0.5, cap: 0, demiLong: 13, demiLargeur: 1, haut: 9, dessus };
    e.slide = { ...slideDebut(rail, 1, 0), grind };
    e.slideVis = (tourne * Math.PI) / 180;
    e.ry = 0;
    images(200);
    expect((rider.rotation.x * 180) / Math.PI).toBeCloseTo(pique, 0);
    rider.updateMatrixWorld(true);
    const { position } = patins.attributes;
    const hauteurs = Array.from({ length: position.count }, (_, i) => {
      const p = new Vector3().fromBufferAttribute(position, i).applyMatrix4(rider.matrixWorld);
      // Height above the bar's top, which lies at −z × PENTE_25. A lowest value of 0 means that
      // the runners neither hover nor cut in.
      return p.y + p.z * PENTE_25;
    });
    expect(Math.min(...hauteurs)).toBeCloseTo(0, 2);
    e.lastSteer = 1;
    images(200);
    const haut = new Vector3(0, 1, 0).applyQuaternion(rider.quaternion);
    // Full steering on snow would lean it 0.45 radians, an x of about 0.43; on a bar it must stay
    // under half of that.
    expect(Math.abs(haut.x)).toBeLessThan(0.22);
  },
);

test('it follows the slope whichever way it looks, leans into the turn, and a pause holds it', () => {
  pose((_x, z) => -z * PENTE_25);
  const dessus = (): Vector3 => new Vector3(0, 1, 0).applyQuaternion(rider.quaternion);
  // Pitch and roll are kept along the sled's way and turned into the rider's axes, so the upward
  // direction stays that of the slope for any `tour`. It ends at 0, facing ahead, for the steering
  // below.
  for (const tour of [Math.PI, 1, 0]) {
    e.switchVis = tour;
    images(120);
    expect(dessus().z).toBeCloseTo(Math.sin(Math.atan(PENTE_25)), 1);
    expect(dessus().x).toBeCloseTo(0, 1);
  }
  e.lastSteer = 1;
  images(20);
  // Heading +z, the rider's right is -x.
  expect(dessus().x).toBeLessThan(-0.3);
  const tenu = dessus();
  etatJeu.paused = true;
  // Steering the other way would show at once if the pause let the tilt run on.
  e.lastSteer = -1;
  images(20);
  expect(dessus()).toEqual(tenu);
});

test('without its files a silhouette lies on the snow, and the player is told', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  pose(() => 5);
  // Undoes the sled that pose has put in, so that buildRider alone decides what is there.
  rider.clear();
  etatLugeur.riderLuge = null;
  await buildRider();
  e.started = true;
  images(60);
  expect(rider.children).toHaveLength(1);
  // Exactly 5: with no riderLuge there is no sinking, even after the start.
  expect(rider.position.y).toBe(5);
  expect(crMsg.mock.lastCall?.[0]).toMatch(/silhouette de secours/);
});
