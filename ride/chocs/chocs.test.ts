/*
 * Rides a sled hands-off down an even slope in the real step order, with only the ground, the
 * sound and the gamepads replaced, and checks what hits cost and that nothing holds the sled. Each
 * test first stands its obstacles with plante or pose; lance then rebuilds the indexes and starts
 * the ride, and pas, descend or touche carry it on. The sled, the keys, the settings and both
 * obstacle lists are shared module state, so beforeEach lets old contacts run out and afterEach
 * empties the lists. Sounds are counted through the mocked playBrut.
 */
import {
  BoxGeometry,
  CylinderGeometry,
  Group,
  InstancedMesh,
  Matrix4,
  Mesh,
  MeshBasicMaterial,
  type Points,
  Vector3,
} from 'three';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';

// A slope of our own, which falls toward +z.
const PENTE = 0.2;
// Height is 0 in the middle of the map and falls 0.2 m per metre: 40 m down, v is 0.508 and the
// ground lies at -8.
vi.mock('../../terrain/dessin/sol-dessine', () => ({
  hDessine: (_u: number, v: number) => (0.5 - v) * 5000 * PENTE,
}));
// Must agree with the height above, whose change along z is -0.2 per metre. Like a gradient
// written into a given object, it fills p and returns it.
vi.mock('../../terrain/dessin/pente', () => ({
  gradAt: (_u: number, _v: number, p: object) =>
    Object.assign(p, { gx: 0, gz: -PENTE, steep: PENTE }),
}));
// Everything else in the module stays real. The spy plays nothing, and its calls tell the tests
// when a hit was heard and how loud.
vi.mock('../../audio/audio-jeu', async (vrai) => ({
  ...(await vrai<object>()),
  playBrut: vi.fn(),
}));
// An empty list of gamepads, so that no controller plugged into the machine steers a test ride.
vi.stubGlobal('navigator', { getGamepads: () => [] });

import { playBrut } from '../../audio/audio-jeu';
import { keys } from '../../commandes/touches';
import { wX, wZ } from '../../commun/coordonnees';
import { lugeEcrite as e, LUGE_SEAT_HALFW, VITESSE_MS } from '../../etat/etat-luge';
import { editObjects, type recObjet } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { hJeuU, solKickU } from '../appuis/sol-jouable';
import { buildKickerList } from '../appuis/tremplins-poses';
import { cheminRetenu } from '../glisse/parcours-luge';
import { physics } from '../glisse/physique-lugeur';
import { lugePosee } from '../glisse/remise-luge';
import { assiedsLuge } from '../lugeur/assise-luge';
import { vstep } from '../vol/pas-vertical';
import { etatChoc, obstaclesPas, reglages } from './choc';
import { hitObstacleAt } from './collision';
import type { ObstacleRecord } from './formes-chocs';
import { buildObstacleGrid, OBSTACLES } from './obstacles';
import { majSapinsSecoues } from './sapins-secoues';
import { majTroncs, troncEnregistre } from './troncs-jeu';

const DT = 1 / 60;
const MUR = 'glb:Rochers/rochers-mur-01.glb';

/**
 * Metres from the middle of a map 5000 m wide to map units: 0 gives 0.5, 40 gives 0.508. It undoes
 * wX and wZ.
 */
const map = (m: number): number => m / 5000 + 0.5;
const kmh = (): number => e.s * VITESSE_MS * 3.6;

/** Stands a circle at x, z metres. */
function plante(x: number, z: number, quoi: Partial<ObstacleRecord> = {}): void {
  // A fir unless told otherwise: `quoi` comes last and so overrides the defaults. The circle
  // counts from the next buildObstacleGrid on, which lance calls.
  OBSTACLES.push({ u: map(x), v: map(z), rad: 1.7, h: 8, son: 'sapin', tree: true, ...quoi });
}

function pose(type: string, z: number, quoi: Partial<recObjet> = {}): recObjet {
  const root = quoi.root ?? new Group();
  // Puts the model's origin on the slope: at z = 40 it stands at y = -8.
  root.position.set(0, -z * PENTE, z);
  // Nothing is rendered here, so the world matrices are brought up to date by hand before
  // buildKickerList reads the surfaces.
  root.updateMatrixWorld(true);
  const place = { u: map(0), v: map(z), scale: 1, rotY: 0, sink: 0, tilt: 0, roll: 0 };
  const rec = { type, ...place, ...quoi, root };
  editObjects.push(rec);
  return rec;
}

/** A box around its place, which carries the sled on its top. */
const caisse = (x: number, y: number, z: number): Group =>
  new Group().add(new Mesh(new BoxGeometry(x, y, z)));

/** A sled that already rides down the slope, x metres beside the middle. */
function lance(vitesse: number, x = 0, cap = 0): void {
  // Both indexes are made from the lists as they stand now, so whatever the ride is to meet has to
  // be placed before lance.
  buildKickerList();
  buildObstacleGrid();
  lugePosee(map(x), 0.5, cap);
  e.started = e.moving = true;
  e.tRun = 1;
  // From km/h to the sled's own unit: 90 km/h is 25 m/s, which is then divided by VITESSE_MS. kmh
  // goes the other way.
  e.s = vitesse / 3.6 / VITESSE_MS;
}

/**
 * One frame of the ride. Obstacles are asked only after physics has moved the sled, and the ground
 * for vstep is read last, at the place where the push out of an obstacle has left it.
 */
function pas(): void {
  physics();
  obstaclesPas(DT);
  cheminRetenu();
  vstep(solKickU(e.rx, e.rz));
}

/** Rides on, hands off, until the sled is `z` metres down; gives the seconds. */
function descend(z: number): number {
  // At most 1800 steps, 30 seconds of riding. A sled that is stuck yields Infinity, which fails
  // any limit set by the caller instead of looping on.
  for (let n = 1; n < 1800; n++) {
    pas();
    expect(e.airborne).toBe(false);
    if (wZ(e.rz) > z) return n * DT;
  }
  return Number.POSITIVE_INFINITY;
}

/** Rides until something is hit; gives the speed just before, in km/h. */
function touche(): number {
  // Forgets earlier sounds, so that afterwards the number of calls counts from this hit on.
  vi.mocked(playBrut).mockClear();
  for (let n = 0; n < 600; n++) {
    const avant = kmh();
    pas();
    if (vi.mocked(playBrut).mock.calls.length) return avant;
  }
  // Nothing was hit within ten seconds. A ratio taken with NaN is NaN, so expectations built on it
  // fail.
  return Number.NaN;
}

beforeEach(() => {
  for (const k of Object.keys(keys)) keys[k] = false;
  // What the last test leaned on is forgotten.
  lance(10);
  // One second without obstacles outlasts the timers in choc.ts: at most 0.45 s of hitCD, 0.4 s in
  // which the sled still counts as leaning, and 0.6 s for which it keeps its side.
  for (let n = 0; n < 60; n++) pas();
});
// Emptied in place, because the modules under test hold these same arrays.
afterEach(() => {
  OBSTACLES.length = editObjects.length = 0;
});

describe('a hit', () => {
  // 90 km/h is 25 m/s; head-on that exceeds the 18 m/s of a full hit, so a rock leaves 0.5 and a
  // fir 0.55. Grazed, the strength is near its minimum of 0.1, which leaves 1 - 0.5 * 0.1 = 0.95.
  // A tree shakes itself instead of the camera.
  test.each([
    ['a tree, head-on', 0, {}, 0.55, 0],
    ['a rock, head-on', 0, { tree: false }, 0.5, 1],
    ['a rock, grazed', 1.69, { tree: false }, 0.95, 0.1],
  ])('%s', (_nom, x, quoi, reste, secousse) => {
    plante(0, 40, quoi);
    lance(90, x);
    const avant = touche();
    expect(kmh() / avant).toBeCloseTo(reste, 1);
    expect(e.camShake).toBeCloseTo(secousse, 1);
    expect(e.tyaw).toBeCloseTo(0, 1);
    // The radius of 1.7 m plus the gap that contourne adds through FREIN_ECART_M.
    expect(Math.hypot(wX(e.rx), wZ(e.rz) - 40)).toBeCloseTo(1.8, 2);
    // Volume is 0.75 * (0.35 + 0.65 * f): 0.75 for a full hit, about 0.31 for one of 0.1. Chance
    // changes only the pitch, so the volume can be checked.
    const [[, volume]] = vi.mocked(playBrut).mock.calls;
    expect(volume).toBeGreaterThan(x ? 0.2 : 0.7);
    expect(volume).toBeLessThan(x ? 0.45 : 0.76);
  });

  test.each([
    ['a rock', { tree: false }, 0.5, 1],
    ['a tree', {}, 0.55, 0],
  ])(
    'with the dose off, to graze %s costs as much as to ride into it',
    (_nom, quoi, reste, secousse) => {
      reglages.ENABLE_IMPACT_DOSE = false;
      plante(1.69, 40, quoi);
      lance(90);
      const avant = touche();
      // Set back before the expectations: one that fails ends the test, and the setting is shared
      // with the tests after it.
      reglages.ENABLE_IMPACT_DOSE = true;
      expect(kmh() / avant).toBeCloseTo(reste, 2);
      expect(e.camShake).toBeCloseTo(secousse, 1);
      // A full hit sets 0.15 + 0.3 seconds, and obstaclesPas takes off the current step before it
      // returns.
      expect(etatChoc.hitCD).toBeCloseTo(0.45 - DT, 6);
    },
  );

  // The graze blocks the next paid hit for only about 0.18 s, and the second trunk is reached a
  // little later. As it is another obstacle, met after more than 0.1 s without touch, sAppuie ends
  // the first contact.
  test('a trunk right behind a graze is heard, too', () => {
    plante(1.69, 40);
    plante(0, 47);
    lance(90);
    touche();
    for (let n = 0; n < 20; n++) pas();
    expect(playBrut).toHaveBeenCalledTimes(2);
  });

  test('sparks off a stone start above the snow in which the drawn sled lies', () => {
    plante(0, 40, { tree: false, pierre: true });
    lance(90);
    etatVue.rider.position.y = -PENTE * 40 - 0.5;
    touche();
    const { geometry } = etatVue.scene.getObjectByName('etincelles-patin') as Points;
    // Coordinates lie as x, y, z in turn, so index 1 of each three is a height.
    const hauteurs = [...geometry.attributes.position.array].filter(
      (y, i) => i % 3 === 1 && y > -99,
    );
    expect(hauteurs.length).toBeGreaterThan(2);
    expect(Math.min(...hauteurs)).toBeGreaterThan(solKickU(e.rx, e.rz));
  });

  test('is named for authors who ask for it', () => {
    const dit = vi.spyOn(console, 'log').mockReturnValue();
    reglages.DEBUG_HITS = true;
    plante(0, 40);
    lance(90);
    touche();
    reglages.DEBUG_HITS = false;
    // No placed object stands there, so ditChoc falls back on the sound and the rank in OBSTACLES.
    // Comparing the whole list also proves that the hit was named just once.
    expect(dit.mock.calls).toEqual([
      [expect.stringMatching(/^\[choc\] sapin n° 0 · rayon 1.70 m/)],
    ]);
    dit.mockRestore();
  });

  test('one passes over what is lower than the flight', () => {
    plante(0, 0, { h: 3 });
    // No ride starts here, so the grid that lance would build is built by hand.
    buildObstacleGrid();
    expect(hitObstacleAt(0.5, 0.5, 3)).toBe(OBSTACLES[0]);
    expect(hitObstacleAt(0.5, 0.5, 3.001)).toBeNull();
  });

  test('after a moment of freedom the next fir is heard, too', () => {
    plante(0, 40);
    plante(2.5, 49);
    lance(90);
    touche();
    for (let n = 0; n < 60; n++) pas();
    expect(playBrut).toHaveBeenCalledTimes(2);
  });

  test('a row of nets leads the sled along it and costs next to nothing, however it is met', () => {
    // With centres 3 m apart and a radius of 1.65 m, neighbours overlap by 0.3 m and the row has
    // no gap.
    for (let x = 0; x <= 42; x += 3) {
      plante(x, 5, { rad: 1.65, h: 1.65, tree: false, filet: true, long: { x: 1, z: 0 } });
    }
    for (const vitesse of [40, 110, 230]) {
      for (const cap of [0.2, 0.9, 1.4]) {
        for (let x = 0; x < 3; x += 0.25) {
          lance(vitesse, x, cap);
          for (let n = 0; n < 300 && wX(e.rx) < 40; n++) pas();
          expect(wX(e.rx)).toBeGreaterThan(40);
          expect(wZ(e.rz)).toBeLessThan(5);
          expect(kmh()).toBeGreaterThan(0.6 * vitesse);
        }
      }
    }
  });

  test('one passes beside the end of a net, on both sides of it', () => {
    plante(0, 5, { rad: 1.65, tree: false, filet: true, long: { x: 0, z: 1 } });
    for (const x of [-0.7, 0.7, -0.1, 0.1]) {
      lance(90, x);
      for (let n = 0; n < 30; n++) pas();
      expect(wX(e.rx) * Math.sign(x)).toBeGreaterThan(0.5);
      expect(kmh()).toBeGreaterThan(85);
    }
  });
});

describe('nothing holds the sled', () => {
  const maison = { box: { hx: 4, hz: 5 }, h: 8 };

  test.each([
    ['one tree', () => plante(0, 30)],
    ['two trees that touch', () => [-1.25, 1.25].forEach((x) => void plante(x, 30))],
    ['a row', () => [-4, -2, 0, 2, 4].forEach((x) => void plante(x, 30))],
    ['a house', () => pose('glb:Chalet-02.glb', 30, maison)],
    ['a house at an angle', () => pose('glb:Chalet-02.glb', 30, { ...maison, rotY: 0.7 })],
  ])('%s', (_nom, monte) => {
    monte();
    for (const vitesse of [10, 90]) {
      for (const x of [0, 0.4, 1.6]) {
        lance(vitesse, x);
        expect(descend(45)).toBeLessThan(4.5);
      }
    }
  });

  test.each([
    ['a hundred thickets', () => {}, 6],
    [
      'a hundred thickets before a rock wall',
      () => pose(MUR, 37, { box: { hx: 8, hz: 4 }, h: 13 }),
      12,
    ],
  ])('%s', (_nom, monte, secondes) => {
    monte();
    // A generator with a fixed seed gives the same hundred thickets in every run, so a failure can
    // be repeated. The products stay far below 2^53 and are therefore exact.
    let graine = 1;
    const alea = (): number => {
      graine = (graine * 16_807) % 2_147_483_647;
      return graine / 2_147_483_647;
    };
    for (let k = 0; k < 100; k++) {
      // Only the trees are replaced; a wall set up by `monte` stays in editObjects for all the
      // thickets.
      OBSTACLES.length = 0;
      for (let i = 0; i < 15; i++) {
        const a = alea() * 2 * Math.PI;
        // The square root spreads the trees evenly over a disc of 10 m; without it they would
        // crowd around its middle.
        const d = 10 * Math.sqrt(alea());
        plante(Math.cos(a) * d, 30 + Math.sin(a) * d);
      }
      lance(30, 8 * alea() - 4);
      expect(descend(50)).toBeLessThan(secondes);
    }
  });

  test('two placed things that overlap, wherever it starts between them', () => {
    for (const ecart of [1, 2, 3]) {
      editObjects.length = 0;
      pose('glb:rpgpp_lt_table_01.glb', 30, { u: map(-ecart / 2) });
      pose('mavine', 30, { u: map(ecart / 2) });
      for (const x of [-1, -0.5, 0, 0.5, 1]) {
        for (const z of [28, 29, 30, 31]) {
          lance(0);
          // Moves the start from lance's usual place to one between or inside the two things.
          lugePosee(map(x), map(z), 0);
          keys.ArrowUp = true;
          expect(descend(35)).toBeLessThan(5);
        }
      }
    }
  });

  test('the corner between two walls', () => {
    pose('glb:Chalet-02.glb', 30, { box: { hx: 12, hz: 3 }, h: 8, rotY: 0.3 });
    pose('glb:Chalet-02.glb', 28, { box: { hx: 7, hz: 3 }, h: 8, u: map(-8), rotY: 1 });
    for (const x of [-4, -2, 0, 2, 4]) {
      lance(40, x);
      // sortDuCoin changes sides after 1.5 s without 2 m of headway, so the limit leaves time for
      // several changes.
      expect(descend(45)).toBeLessThan(12);
    }
  });

  test('leaning on a wall, it doesn’t rattle, and is heard once', () => {
    pose('glb:Chalet-02.glb', 30, { box: { hx: 40, hz: 5 }, h: 8 });
    lance(60, 1);
    touche();
    for (let n = 0; n < 5; n++) pas();
    const z = wZ(e.rz);
    for (let n = 0; n < 60; n++) {
      pas();
      expect(wZ(e.rz)).toBeCloseTo(z, 6);
    }
    // hitCD runs out more than once in this second, and the hit is paid again. But each step in
    // contact renews senti.reste, so nouveauChoc keeps it silent.
    expect(playBrut).toHaveBeenCalledTimes(1);
  });

  test('whoever turns into the wall on which he leans hits it once', () => {
    pose('glb:Chalet-02.glb', 30, { box: { hx: 40, hz: 5 }, h: 8 });
    lance(30, 0.5);
    keys.ArrowLeft = true;
    touche();
    for (let n = 0; n < 60; n++) pas();
    expect(playBrut).toHaveBeenCalledTimes(1);
  });
});

test('between a wall and the firs at its foot the sled never leaps, nor gets into the wall', () => {
  pose(MUR, 40, { box: { hx: 12, hz: 4 }, h: 13 });
  // The wall's box begins at z = 36 and the circles of the firs at 35.5, so the sled meets the
  // firs first and can be pushed from them toward the wall.
  for (const x of [-5, -2.4, 0, 2.6, 5]) plante(x, 37.2);
  for (const x of [-6, -4, -1, 0.5, 3]) {
    for (const cap of [-0.6, 0, 0.6]) {
      lance(60, x, cap);
      for (let n = 0; n < 300; n++) {
        // The steps of pas are written out here, because the way made by physics alone must be
        // measured before obstaclesPas changes it.
        const [x0, z0] = [wX(e.rx), wZ(e.rz)];
        physics();
        const chemin = Math.hypot(wX(e.rx) - x0, wZ(e.rz) - z0);
        obstaclesPas(DT);
        // Pushing out may turn the sled's way but not lengthen it; a sled that hardly moves is
        // allowed 10 cm.
        expect(Math.hypot(wX(e.rx) - x0, wZ(e.rz) - z0)).toBeLessThan(Math.max(chemin, 0.1) + 1e-6);
        cheminRetenu();
        vstep(solKickU(e.rx, e.rz));
        // The box ends at 12 m and 4 m from its centre, so the sled may dip into it by up to a
        // metre.
        expect(Math.abs(wX(e.rx)) > 11 || Math.abs(wZ(e.rz) - 40) > 3).toBe(true);
      }
    }
  }
});

test('no trunk is ridden through where firs overlap', () => {
  for (const ecart of [0.8, 1.5, 2.5]) {
    OBSTACLES.length = 0;
    plante(0, 30);
    plante(ecart, 30.5);
    plante(0.5 * ecart, 30 + ecart);
    for (const vitesse of [40, 90, 140]) {
      for (let x = -1.5; x < 4; x += 0.25) {
        lance(vitesse, x);
        // One second, less than the 2 s of leaning after which tronc lets the sled through
        // entirely. Until then at least the innermost 0.5 m must hold.
        for (let n = 0; n < 60; n++) {
          pas();
          const loin = OBSTACLES.map(({ u, v }) => Math.hypot(e.rx - u, e.rz - v) * 5000);
          expect(Math.min(...loin)).toBeGreaterThan(0.5);
        }
      }
    }
  }
});

test('a rock of the mountain turns the sled along its wall', () => {
  pose('glb:roche-relief-01.glb', 40, { root: caisse(30, 20, 20) });
  // The front of the box is at z = 30. Heading 0.6 rad into it leaves about sin 0.6 = 0.56 of 90
  // km/h along the wall, and the full hit halves that to roughly 25, hence the lower limit of 20.
  lance(90, -5, 0.6);
  for (let n = 0; n < 120; n++) {
    pas();
    expect(wZ(e.rz) < 30.01 || Math.abs(wX(e.rx)) > 15).toBe(true);
    if (wX(e.rx) > 10) break;
  }
  expect(wX(e.rx)).toBeGreaterThan(10);
  expect(kmh()).toBeGreaterThan(20);
});

test('nobody is pushed through the stone of a quarry wall, which fills half of its box', () => {
  const root = caisse(16, 10, 6);
  root.children[0].name = 'neige';
  // Moves the 6 m deep stone to z = 40 to 46, while the box of the object spans 34 to 46. The
  // check below allows half a metre at each face.
  root.children[0].position.z = 3;
  pose('glb:Carriere-paroi-building.glb', 40, { root, box: { hx: 8, hz: 6 }, h: 12 });
  for (const vitesse of [30, 90]) {
    for (const x of [0, 4, 6, 7.5]) {
      lance(vitesse, x);
      for (let n = 0; n < 600 && wZ(e.rz) < 47; n++) {
        pas();
        expect(Math.abs(wX(e.rx)) > 7.5 || wZ(e.rz) < 40.5 || wZ(e.rz) > 45.5).toBe(true);
      }
      expect(wZ(e.rz)).toBeGreaterThan(47);
    }
  }
});

test('the side of a kicker turns the sled along it, which is drawn on the snow there', () => {
  pose('glb:Kicker.glb', 40, { root: caisse(8, 8, 20) });
  lance(60, -16, 0.5);
  touche();
  while (wZ(e.rz) < 48) {
    pas();
    expect(wX(e.rx)).toBeLessThan(-4 - LUGE_SEAT_HALFW);
    // However it turns there, none of its corners lies on the deck.
    Object.assign(etatVue, { RX: e.rx, RZ: e.rz, RYAW: e.ryaw + 0.7 });
    assiedsLuge(etatVue.rider, DT);
    expect(etatVue.rider.position.y).toBeLessThan(hJeuU(e.rx, e.rz) + 0.1);
  }
  expect(kmh()).toBeGreaterThan(40);
  expect(playBrut).toHaveBeenCalledTimes(1);
});

test.each([0, 0.6, 0.8])(
  'the walls of a kicker turned by %d lift nobody, nor do firs there',
  (tour) => {
    // The top is level and the slope isn't: unturned, the deck stands 2 m above the snow at z = 30
    // and 6 m at z = 50, so there is a wall on every side.
    const root = caisse(8, 8, 20);
    root.children[0].rotation.y = tour;
    pose('glb:Kicker.glb', 40, { root });
    const passe = (): void => {
      for (let n = 0; n < 400 && wZ(e.rz) < 55; n++) {
        pas();
        expect(e.ry).toBeLessThan(hJeuU(e.rx, e.rz) + 0.1);
      }
    };
    for (let x = -14; x < 10; x += 0.75) {
      for (const cap of [-0.6, 0, 0.6]) {
        lance(50, x, cap);
        passe();
      }
    }
    // The point 4.6 m to the side of the box's centre, turned along with it. The flank is at 4 m,
    // so a fir of radius 1.7 m reaches under the deck.
    const [x, z] = [-4.6 * Math.cos(tour), 40 + 4.6 * Math.sin(tour)];
    plante(x, z);
    for (let cote = -2; cote <= 2; cote += 0.25) {
      lance(0);
      lugePosee(map(x + cote), map(z - 3.2), 0.8);
      // Where the kicker's surface already lies above the sled, the start would be inside the
      // model, so it is left out.
      if (solKickU(e.rx, e.rz) > e.ry) continue;
      keys.ArrowUp = true;
      passe();
    }
  },
);

test('a tree that was hit bends away, swings and stands again exactly as before, on ground that moved meanwhile', () => {
  const mesh = new InstancedMesh(new BoxGeometry(), new MeshBasicMaterial(), 2);
  const repos = new Matrix4().makeRotationY(0.4).setPosition(0, -8, 40);
  mesh.setMatrixAt(1, repos);
  plante(0, 40, { ims: [mesh], idx: 1 });
  lance(90);
  touche();
  const m = new Matrix4();
  const cime = (): Vector3 => {
    mesh.getMatrixAt(1, m);
    return new Vector3(0, 8, 0).applyMatrix4(m);
  };
  // pas doesn't move the trees, so their swing is stepped by hand. A point 8 m up the trunk must
  // have gone more than a metre away from the hit.
  majSapinsSecoues(0.01);
  expect(cime().z).toBeGreaterThan(41);
  // The swing has to finish even when the tree is no longer in the list.
  OBSTACLES.length = 0;
  repos.setPosition(0, -6, 40);
  mesh.getMatrixAt(1, m);
  // copyPosition takes only the place, so the ground rises by 2 m while the tree keeps the bend it
  // has at this moment.
  mesh.setMatrixAt(1, m.copyPosition(repos));
  for (let t = 0; t < 4; t += DT) majSapinsSecoues(DT);
  mesh.getMatrixAt(1, m);
  // The instances are stored as 32-bit floats, so the expected matrix is rounded the same way;
  // then equality can be exact.
  expect(m.toArray()).toEqual(new Matrix4().fromArray(new Float32Array(repos.toArray())).toArray());
});

describe('a log across the slope', () => {
  // A cylinder stands along y; turned by a quarter it lies along x, across the slope, 2 m to each
  // side of its middle.
  const gabarit = new Group().add(
    new Mesh(new CylinderGeometry(0.58, 0.58, 4, 12).rotateZ(Math.PI / 2)),
  );
  const couche = () =>
    troncEnregistre(pose('glb:tronc.glb', 40, { root: gabarit.clone() }), gabarit)!;

  test('is pushed down the slope, rolls and stays where it stops', () => {
    const T = couche();
    lance(87);
    expect(touche()).toBeGreaterThan(89);
    for (let t = 0; t < 3; t += DT) majTroncs(DT);
    expect(wZ(T.v) - 40).toBeGreaterThan(2.3);
    expect(wZ(T.v) - 40).toBeLessThan(3);
    // It rolls without slipping, so the angle is the way divided by the radius: 2.5 m / 0.58 m
    // gives about 4.3 rad.
    expect(Math.abs(T.roll)).toBeCloseTo((wZ(T.v) - 40) / 0.58, 1);
    expect(T.actif).toBe(false);
    // Asked 1.3 m beside the middle, so the log answers along its length and at its new place.
    // Above its height it doesn't, and the old place is free again.
    expect(hitObstacleAt(map(1.3), T.v, 0.5)?.tronc).toBe(T);
    expect(hitObstacleAt(map(1.3), T.v, 0.81)).toBeNull();
    expect(hitObstacleAt(map(0), map(40), 0.5)).toBeNull();
  });

  test('hit near its end, it turns: that end goes on with the sled', () => {
    const T = couche();
    lance(87, 1.4);
    touche();
    for (let t = 0; t < 3; t += DT) majTroncs(DT);
    const bout = Math.sign(T.ca) * T.sa;
    // Struck 1.4 m from the middle, the log moves downhill by less than 1 m, against more than 2.3
    // m when struck in the middle.
    expect(wZ(T.v) - 40).toBeLessThan(1);
    expect(Math.asin(bout)).toBeGreaterThan(0.3);
  });
});
