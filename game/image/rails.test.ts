// Rails, walls and ridges as they are ridden: controls in, way and figures out, on an even slope.
import { BoxGeometry, BufferAttribute, BufferGeometry, Group, Mesh, type Object3D } from 'three';
import { beforeEach, expect, test, vi } from 'vitest';

/**
 * Vitest lifts `vi.mock` above the imports, so what its factories use must be lifted too. The
 * slope is tan 12°: 0.2126 m of fall per metre.
 */
const { PENTE, metre } = vi.hoisted(() => ({
  PENTE: Math.tan((12 * Math.PI) / 180),
  // From map coordinate to metres, with 0 in the middle: 0.508 gives 40.
  metre: (c: number): number => (c - 0.5) * 5000,
}));
// The ground falls evenly toward +z: at z = 40 it lies at -8.50 m. The mocks of `hU` and `gradAt`
// must describe the same plane, or the physics would contradict itself.
vi.mock('../../terrain/dessin/sol-dessine', () => ({
  hDessine: (_u: number, v: number) => -metre(v) * PENTE,
  hDessineXZ: (_x: number, z: number) => -z * PENTE,
}));
vi.mock('../../terrain/hauteurs/elevation', async (vrai) => ({
  ...(await vrai<object>()),
  hU: (_u: number, v: number) => -metre(v) * PENTE,
}));
vi.mock('../../terrain/dessin/pente', () => ({
  gradAt: (_u: number, _v: number, p: object) =>
    Object.assign(p, { gx: 0, gz: -PENTE, steep: PENTE }),
}));
vi.mock('../../modes/descentes/arrivee', () => ({ termineDescente() {} }));
vi.mock('../../audio/boucles', async (vrai) => ({
  ...(await vrai<object>()),
  railSonFin: vi.fn(),
}));
/**
 * `getGamepads` hands out this same object each time, so a test steers by writing into `axes`.
 */
const manette = vi.hoisted(() => ({
  connected: true,
  index: 0,
  axes: [0, 0, 0, 0],
  buttons: Array.from({ length: 17 }, () => ({ pressed: false, value: 0 })),
}));
vi.stubGlobal('navigator', { getGamepads: () => [manette] });
vi.stubGlobal('localStorage', { getItem: () => null, setItem() {} });
vi.spyOn(console, 'log').mockImplementation(() => {});

import { railSonFin } from '../../audio/boucles';
import { keys } from '../../commandes/touches';
import { enCarte, wX, wZ } from '../../commun/coordonnees';
import { etatDescente } from '../../etat/etat-descente';
import { lugeEcrite as e } from '../../etat/etat-luge';
import { editObjects } from '../../etat/etat-objets';
import { etatVue } from '../../etat/etat-vue';
import { buildObstacleGrid } from '../../ride/chocs/obstacles';
import { etatChaine, trickRepart } from '../../ride/figures/chaine-tricks';
import { nomFigures } from '../../ride/figures/tricks';
import { lugeArrete, lugePosee } from '../../ride/glisse/remise-luge';
import { lugeAffichee } from '../../ride/lugeur/luge-affichee';
import { switchImage } from '../../ride/vol/rotations';
import { angleProche } from '../../terrain/formes/versants';
import { contactsPoses } from '../../world/objets/objets-contacts';
import { pasEssai } from './pas-simulation';

/**
 * At `s` = 1 the sled covers 0.8 m in a step of 1/60 s: 48 m/s, or 172.8 km/h. A launch at 80 km/h
 * has `s` = 0.463 and moves 0.37 m a step.
 */
const KMH = 172.8;
const DEG = Math.PI / 180;
const sol = (z: number): number => -z * PENTE;

/** Places a model at x, z, its own long side turned to `cap`. */
function place(type: string, root: Object3D, x: number, y: number, z: number, cap = 0): void {
  root.position.set(x, y, z);
  const [u, v] = [enCarte(x), enCarte(z)];
  editObjects.push({ root, type, u, v, scale: 1, rotY: cap, sink: 0, tilt: 0, roll: 0 });
  root.rotation.set(0, cap, 0, 'YXZ');
}

/** A log 32 m long down the slope, 0.8 m out of the snow, its middle at z = 40. */
function poseRail(): void {
  const bille = new Mesh(new BoxGeometry(2.6, 2.8, 32));
  // Tilts the box by the slope's own 12°, its +z end down. Half its height is 1.4 m and its centre
  // lies 0.6 m under the snow, which leaves the 0.8 m. Its top ends near z = 56.
  bille.rotation.x = Math.atan(PENTE);
  place('glb:rail-01.glb', new Group().add(bille), 0, sol(40) - 0.6, 40);
}

/** A house 8 m wide and 10 m long with a gable roof, 6 m high, its ridge along `cap`. */
function poseMaison(cap: number): number {
  const [x, y, z] = [4, 6, 5];
  const toit = new BufferGeometry();
  // The eaves are 2 m up at x = ±4, the ridge 6 m up from z = -5 to 5. Four triangles make the two
  // slopes of the roof.
  const coins = [-x, 2, -z, 0, y, -z, 0, y, z, -x, 2, z, x, 2, -z, x, 2, z];
  toit.setAttribute('position', new BufferAttribute(new Float32Array(coins), 3));
  toit.setIndex([0, 2, 1, 0, 3, 2, 1, 2, 5, 1, 5, 4]);
  const murs = new Mesh(new BoxGeometry(2 * x, 2, 2 * z));
  murs.position.y = 1;
  place('glb:Chalets/Chalet-02.glb', new Group().add(murs, new Mesh(toit)), 0, sol(40), 40, cap);
  return sol(40) + y;
}

/**
 * To be called after the last model of a test is placed and before the first step.
 */
function pret(): void {
  contactsPoses();
  buildObstacleGrid();
}

/** A sled in the air at x, z, `haut` metres above height `y`, heading `cap` degrees. */
function lance(x: number, z: number, y: number, cap: number, kmh = 80): void {
  // This comes first, since the flight direction below is taken from the heading it sets. Heading
  // 0 is +z, down the slope, and 90 is +x. Tests that need `spin` or `slideCoyote` set them after
  // the launch.
  lugePosee(enCarte(x), enCarte(z), cap * DEG);
  e.started = e.moving = e.airborne = true;
  e.tRun = 1;
  e.s = kmh / KMH;
  e.ry = y;
  e.vy = -0.1;
  e.airVx = Math.sin(e.ryaw);
  e.airVz = Math.cos(e.ryaw);
}

const dessusRail = (z: number): number => sol(z) + 0.8;
const chaine = (): string => etatChaine.combo.map((f) => f.type).join(' ');

// Keys, pad, race, objects and figures are shared between tests and would leak from one into the
// next. The object list is emptied in place, because other modules import the same array.
beforeEach(() => {
  for (const k of Object.keys(keys)) keys[k] = false;
  manette.axes = [0, 0, 0, 0];
  etatDescente.crEnCours = -1;
  editObjects.length = 0;
  trickRepart();
});

/** Rides until `fin`, at most 5 s, and gives the greatest jumps of the rider as drawn. */
function suit(fin: () => boolean) {
  // The heading as seen is a sum of four angles, so a turn that passes from `spin` to `switchVis`
  // counts as no jump.
  const lu = () => ({
    x: wX(e.rx),
    y: e.ry,
    z: wZ(e.rz),
    cap: e.ryaw + e.spin + e.slideVis + e.switchVis,
  });
  const sauts = { travers: 0, hauteur: 0, cap: 0, allure: 0 };
  // `fin` is asked before each step: if it holds already, no step is played and the jumps stay 0.
  for (let n = 0; n < 300 && !fin(); n++) {
    const avant = lu();
    pasEssai();
    const ici = lu();
    const tourne = Math.abs(angleProche(ici.cap - avant.cap)) / DEG;
    const avance = Math.hypot(ici.x - avant.x, ici.z - avant.z);
    sauts.travers = Math.max(sauts.travers, Math.abs(ici.x - avant.x));
    sauts.hauteur = Math.max(sauts.hauteur, Math.abs(ici.y - avant.y));
    sauts.cap = Math.max(sauts.cap, tourne);
    // Share by which the way covered differs from what `s` promises: 0.40 m instead of 0.37 gives
    // 0.08. It means something only for a moving sled, as `s` = 0 divides by zero.
    sauts.allure = Math.max(sauts.allure, Math.abs(avance / (e.s * 0.8) - 1));
  }
  // Running out of the 300 steps fails the test here.
  expect(fin()).toBe(true);
  return sauts;
}

const surRail = (): boolean => e.slide !== null;
const enVol = (): boolean => !e.slide && e.airborne;

test('from the air onto a log, along it, and off its end: the rider is never seen to jump', () => {
  poseRail();
  pret();
  lance(-0.6, 22, dessusRail(22) + 0.7, 20);
  // Heading 20° and spin 100° make 120° as drawn. The rail leads at 0°, so `switchVis` must hold
  // the whole 120° at the end.
  e.spin = 100 * DEG;
  const sauts = [suit(surRail), suit(enVol)];
  for (const { travers, hauteur, cap, allure } of sauts) {
    expect(Math.max(travers, hauteur, allure)).toBeLessThan(0.2);
    expect(cap).toBeLessThan(0.1);
  }
  expect(chaine()).toBe('slide');
  expect([wZ(e.rz), e.ry]).toEqual([expect.closeTo(56, 0), expect.closeTo(dessusRail(56), 0)]);
  // He faced back up the rail, and now rides backwards.
  expect(e.switchOn).toBe(1);
  expect(e.switchVis / DEG).toBeCloseTo(120, 0);
});

/**
 * A bar that climbs `pente` metres per metre toward +z, its middle at z = 40. Its ends are cut at a slant,
 * and no more square than those of models: on its axis the very end is empty.
 */
function poseBarre(long: number, pente: number, coupe: number): (z: number) => number {
  const barre = new BoxGeometry(0.6, 3, long);
  const { position } = barre.attributes;
  for (let i = 0; i < position.count; i++) {
    const rentre = (position.getY(i) > 0 ? coupe : 0) + (position.getX(i) > 0 ? 0.04 : 0);
    const z = Math.sign(position.getZ(i)) * (long / 2 - rentre);
    // The slope comes from lifting each corner, not from turning the box, so the length along z
    // stays exact: 30 m reach from 25 to 55.
    position.setXYZ(i, position.getX(i), position.getY(i) + pente * z, z);
  }
  const haut = sol(40) + 0.8;
  place('glb:rail-01.glb', new Group().add(new Mesh(barre)), 0, haut - 1.5, 40);
  pret();
  return (z) => haut + pente * (z - 40);
}

test.each([
  ['a level wall that runs into the slope', 8, 0, 0, 180],
  ['a timber', 30, -PENTE, 0.8, 0],
  ['a bar one metre long', 1, -PENTE, 0, 0],
])(
  '%s carries the sled evenly to its very end, and doesn’t throw it',
  (_nom, long, pente, coupe, cap) => {
    const dessus = poseBarre(long, pente, coupe);
    const sens = cap ? -1 : 1;
    // Starts 3 m inside the near end, or a quarter of the length on a short bar: z = 28 on the
    // timber, 42 on the wall ridden uphill, 39.75 on the shortest.
    const debut = 40 - sens * (long / 2 - Math.min(3, long / 4));
    lance(0, debut, dessus(debut) + 0.03, cap);
    suit(surRail);
    expect(suit(enVol).hauteur).toBeLessThan(0.12);
    expect(e.ry).toBeCloseTo(dessus(wZ(e.rz)), 1);
    // `vy` is in metres per step, and must be the climb of the bar itself: on the timber at 80
    // km/h, -0.2126 × 0.37 = -0.079.
    expect(e.vy).toBeCloseTo(pente * sens * e.s * 0.8, 2);
  },
);

test('a landing just before a timber lifts the sled gently onto it, whatever its end looks like', () => {
  poseBarre(30, -PENTE, 0.8);
  lance(0, 24, sol(24), 0);
  e.airborne = false;
  // Zero stands for a landing this very moment, which still lets the sled board from the snow.
  e.slideCoyote = 0;
  suit(surRail);
  expect(suit(() => wZ(e.rz) > 30).hauteur).toBeLessThan(0.2);
  expect(surRail()).toBe(true);
});

// From z = 40 to the end at 55 are 15 m. The ride that begins uphill adds its climb and the same
// way back, together about 1.7 m.
test.each([
  ['down a log: it slides on', 0, 1, 15],
  ['up a log: it slides back down', 180, -1, 16.7],
])('a sled that brakes stands on the rail, %s once it is let go', (_nom, cap, suite, metres) => {
  const dessus = poseBarre(30, -PENTE, 0);
  lance(0, 40, dessus(40) + 0.1, cap, 40);
  suit(surRail);
  keys.KeyS = true;
  suit(() => e.s < 1e-3);
  const z = wZ(e.rz);
  const vu = e.ryaw + e.slideVis;
  // Forgets earlier calls: the sound must end during the two seconds in which the sled stands.
  vi.mocked(railSonFin).mockClear();
  for (let n = 0; n < 120; n++) pasEssai();
  expect([wZ(e.rz), e.ry]).toEqual([expect.closeTo(z, 1), expect.closeTo(dessus(z), 1)]);
  expect(railSonFin).toHaveBeenCalled();
  keys.KeyS = false;
  suit(enVol);
  expect(wZ(e.rz)).toBeCloseTo(55, 0);
  // Compared with the heading at which he stood, a cosine of 1 is the same way and -1 is turned
  // right round.
  expect(Math.cos(e.ryaw - vu)).toBeCloseTo(suite);
  // Up and back down, every metre pays.
  expect(etatChaine.combo[0]).toMatchObject({ m: expect.closeTo(metres, 0) });
});

test.each([120, 135, 210, 225, 240])(
  'a slow sled that comes down across a rail at %d° slips off it',
  (cap) => {
    const dessus = poseBarre(8, 0, 0);
    lance(0, 40, dessus(40) + 0.2, cap, 4);
    suit(() => !e.airborne);
    // Half the bar's width is 0.3 m, so he is beside it.
    expect(Math.abs(wX(e.rx))).toBeGreaterThan(0.3);
  },
);

/** A level wall 16 m long down the slope, its middle at z; gives its top. */
function poseMur(z: number, haut = sol(z) + 0.8): number {
  // The top is level while the snow falls: at the default height it stands 0.8 m out in the
  // middle, 2.5 m at the lower end, and is buried at the upper one.
  const mur = new Mesh(new BoxGeometry(0.6, 3, 16));
  place('glb:muret-slides.glb', new Group().add(mur), 0, haut - 1.5, z);
  return haut;
}

// Each pose is a function because the table is read before `beforeEach` empties the objects.
test.each([
  ['a wall', () => poseMur(40)],
  ['a ridge', () => poseMaison(0)],
])('a sled that brakes on %s stands there', (_nom, pose) => {
  const haut = pose();
  pret();
  lance(0, 38, haut + 0.1, 0, 40);
  suit(surRail);
  keys.KeyS = true;
  for (let n = 0; n < 180; n++) pasEssai();
  expect([surRail(), e.ry]).toEqual([true, expect.closeTo(haut, 1)]);
});

test('from the end of one wall the sled comes onto the next', () => {
  const haut = poseMur(40);
  // The first wall ends at z = 48 and this one begins at 49, so the sled must cross a gap of 1 m
  // and drop 1 m.
  poseMur(57, haut - 1);
  pret();
  lance(0, 42, haut + 0.1, 0);
  suit(surRail);
  suit(() => wZ(e.rz) > 60);
  expect(surRail()).toBe(true);
  expect(e.ry).toBeCloseTo(haut - 1, 0);
});

// The log leads at 0° and 180°. So 150.1° is 29.9° off it and boards, while 31° is just too much.
test.each([
  // x, height above the top, heading, what comes of it
  ['along it', 0.4, 0.3, 0, 'rail'],
  ['at 30°, either way', 0.4, 0.3, 150.1, 'rail'],
  ['too far across', -0.4, -0.1, 31, 'choc'],
  ['too far across, 1.5 m beside it', 1.5, -0.1, 31, 'rien'],
  ['too far across, above its top', -0.4, 0.7, 31, 'rien'],
  ['straight across, above its top', -2.5, 0.7, 90, 'rien'],
  ['along it, too high', 0, 1.5, 0, 'rien'],
])('a rail met %s', (_nom, x, haut, cap, suite) => {
  poseRail();
  pret();
  lance(x, 40, dessusRail(40) + haut, cap, 120);
  const { s } = e;
  for (let n = 0; n < 4; n++) pasEssai();
  const vu = surRail() ? 'rail' : e.s < 0.9 * s ? 'choc' : 'rien';
  expect(vu).toBe(suite);
  // Paid once, not in every step.
  if (suite !== 'choc') return;
  // One payment leaves half the speed; a second would leave a quarter.
  expect(e.s / s).toBeCloseTo(0.5, 1);
  expect(e.ry).toBeGreaterThan(dessusRail(wZ(e.rz)) - 0.1);
});

test('a landing just before a rail still boards it; rolling up to one ends at it, with a jolt', () => {
  poseRail();
  pret();
  const arrive = (depuis: number): boolean => {
    lance(0, 21, sol(21), 0);
    e.airborne = false;
    e.slideCoyote = depuis;
    secousse = 0;
    for (let n = 0; n < 20; n++) {
      pasEssai();
      secousse = Math.max(secousse, e.camShake);
    }
    return surRail();
  };
  // `arrive` writes to this, so no call of it may stand above this line.
  let secousse = 0;
  expect(arrive(0)).toBe(true);
  expect(secousse).toBe(0);
  expect(arrive(0.2)).toBe(false);
  expect(secousse).toBe(1);
  expect(e.s).toBe(0);
});

test('whoever leans forward at a rail across the slope isn’t held there', () => {
  const bille = new Mesh(new BoxGeometry(1, 2.8, 8));
  const tenus: string[] = [];
  for (const angle of [60, 75, 85, 90, 95, 105, 120]) {
    // `beforeEach` runs once for all seven angles, so the previous rail must be cleared away here.
    editObjects.length = 0;
    place('glb:rail-01.glb', new Group().add(bille.clone()), 0, sol(40) - 0.6, 40, angle * DEG);
    pret();
    for (const x of [-4, -2, 0, 2, 4]) {
      for (let cap = 0; cap < 360; cap += 15) {
        lugePosee(enCarte(x), enCarte(38), cap * DEG);
        keys.ArrowUp = true;
        for (let n = 0; n < 300; n++) pasEssai();
        const loin = Math.hypot(wX(e.rx), wZ(e.rz) - 40);
        if (loin < 8) tenus.push(`rail at ${angle}°, sled at ${x} m, ${cap}°`);
      }
    }
  }
  // Compared only at the end, so that a failure lists every start from which the sled was held.
  expect(tenus).toEqual([]);
});

test('who rides into the same rail again and again is never turned round', () => {
  poseRail();
  pret();
  for (let ride = 0; ride < 8; ride++) {
    lance(0, 0, sol(0), 0);
    e.airborne = false;
    for (let n = 0; n < 100; n++) {
      pasEssai();
      expect(Math.abs(angleProche(e.tyaw))).toBeLessThan(2);
    }
  }
  expect(wZ(e.rz)).toBeLessThan(25);
});

test('no rail is boarded during a race', () => {
  poseRail();
  pret();
  // The launch is along the rail and close above it, as in rides that board; the race number 0
  // instead of -1 must prevent it.
  etatDescente.crEnCours = 0;
  lance(0, 30, dessusRail(30) + 0.3, 0);
  for (let n = 0; n < 10; n++) pasEssai();
  expect(surRail()).toBe(false);
});

/** Leans back, then forward, by key or stick; gives the height that the rider wins over the rail. */
function saute(clavier: boolean): number {
  const appuie = (axe: number): void => {
    // Sets both keys together, so that going from back to forward releases the first.
    if (clavier) [keys.ArrowDown, keys.ArrowUp] = [axe > 0, axe < 0];
    else manette.axes[3] = axe;
  };
  poseRail();
  pret();
  lance(0, 26, dessusRail(26) + 0.2, 0);
  suit(surRail);
  appuie(1);
  for (let n = 0; n < 30; n++) pasEssai();
  appuie(-1);
  let haut = 0;
  for (let n = 0; n < 25; n++) {
    pasEssai();
    // Measured against the top at the sled's present z, because the rail itself falls with the
    // slope.
    haut = Math.max(haut, e.ry - dessusRail(wZ(e.rz)));
  }
  return haut;
}

test('a flick forward leaves the rail upwards, by keyboard and by gamepad alike', () => {
  expect(saute(true)).toBeGreaterThan(1);
  expect(chaine()).toBe('slide');
  expect(saute(false)).toBeCloseTo(saute(true), 5);
});

test('half a push of the right stick holds a stance, which names the figure', () => {
  poseRail();
  pret();
  lance(0, 26, dessusRail(26) + 0.2, 0);
  suit(surRail);
  // Forward earns the NOSE GRIND and back the FIVE-O; the ride after the release adds the plain
  // GRIND. Half a push must not throw him off as a full flick does.
  for (const axe of [-0.5, 0.5]) {
    manette.axes[3] = axe;
    for (let n = 0; n < 20; n++) pasEssai();
  }
  manette.axes[3] = 0;
  suit(enVol);
  expect(nomFigures(etatChaine.combo[0])).toBe('NOSE GRIND + FIVE-O + GRIND');
});

test.each([
  ['down the slope', 0],
  ['across the slope', 90],
])('a ridge %s carries the sled over the house, which stops it below', (_nom, cap) => {
  const haut = poseMaison(cap * DEG);
  pret();
  const [dx, dz] = [Math.sin(cap * DEG), Math.cos(cap * DEG)];
  // The ridge ends 5 m from the middle of the house, so he starts 2 m before it.
  lance(-7 * dx, 40 - 7 * dz, haut + 0.5, cap);
  const { s } = e;
  suit(surRail);
  expect(e.ry).toBeCloseTo(haut, 0);
  suit(enVol);
  expect(e.ry).toBeCloseTo(haut, 1);
  expect(e.s).toBeGreaterThan(0.8 * s);

  lance(-7 * dx, 40 - 7 * dz, haut - 3, cap);
  for (let n = 0; n < 15; n++) pasEssai();
  expect(e.s).toBeLessThan(0.7 * s);
});

test('the same gestures give the same slide at any image rate', () => {
  poseRail();
  pret();
  const descend = (hz: number) => {
    trickRepart();
    lance(1, 23, dessusRail(23) + 0.6, 10);
    e.spin = 40 * DEG;
    let joues = 0;
    for (let i = 1; i <= 3 * hz; i++) {
      // Plays the steps due by image `i`: two per image at 30 Hz, none in many images at 144 Hz.
      // The 1e-6 keeps a quotient that rounds to just under a whole number from delaying a step.
      for (; joues < Math.floor((i * 60) / hz + 1e-6); joues++) {
        // Keys follow the number of the step, not of the image, or the gestures would differ
        // between rates.
        keys.ArrowDown = joues > 20 && joues < 50;
        keys.ArrowUp = joues === 50;
        pasEssai();
      }
      Object.assign(etatVue, { RX: e.rx, RZ: e.rz, RY: e.ry, RYAW: e.ryaw });
      // These two run once per image, so 90, 180 or 432 times in the 3 s, and must leave the
      // results of the steps untouched.
      switchImage((i * 1000) / hz);
      lugeAffichee(1 / hz);
    }
    const { rx, rz, ry, s, ryaw, tyaw, score } = e;
    return { rx, rz, ry, s, ryaw, tyaw, score };
  };
  const reference = descend(60);
  expect(reference.score).toBeGreaterThan(0);
  expect(descend(30)).toEqual(reference);
  expect(descend(144)).toEqual(reference);
});

test('who starts again on a rail hears no more of it, although no step takes him off', () => {
  poseRail();
  pret();
  lance(0, 30, dessusRail(30) + 0.1, 0);
  suit(() => e.slide !== null);
  vi.mocked(railSonFin).mockClear();
  lugeArrete();
  expect(railSonFin).toHaveBeenCalled();
});
