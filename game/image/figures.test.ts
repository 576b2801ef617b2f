// Tricks as they are ridden: controls in, points out, on an even slope with a kicker.
import { beforeEach, expect, test, vi } from 'vitest';

/**
 * A plane of 14° falling toward positive z: about 0.25 m down for each metre.
 */
const PENTE = Math.tan((14 * Math.PI) / 180);
/**
 * Map coordinates run from 0 to 1 over 5000 m with the origin in the middle: 0.5 gives 0 m, and
 * 0.504 gives 20 m.
 */
const metre = (c: number): number => (c - 0.5) * 5000;
// Both functions describe the same plane, one from map coordinates and one from metres. They must
// agree with each other and with the gradient below, or the sled would ride on one ground and be
// judged by another.
vi.mock('../../terrain/dessin/sol-dessine', () => ({
  hDessine: (_u: number, v: number) => -metre(v) * PENTE,
  hDessineXZ: (_x: number, z: number) => -z * PENTE,
}));
// Fills the object that the caller hands in and returns that same object.
vi.mock('../../terrain/dessin/pente', () => ({
  gradAt: (_u: number, _v: number, p: object) =>
    Object.assign(p, { gx: 0, gz: -PENTE, steep: PENTE }),
}));
vi.mock('../../modes/descentes/arrivee', () => ({ termineDescente() {} }));
const manette = vi.hoisted(() => ({
  connected: true,
  index: 0,
  axes: [0, 0, 0, 0],
  buttons: Array.from({ length: 17 }, () => ({ pressed: false, value: 0 })),
}));
vi.stubGlobal('navigator', { getGamepads: () => [manette] });
vi.stubGlobal('localStorage', { getItem: () => null, setItem() {} });
vi.spyOn(console, 'log').mockImplementation(() => {});

import { keys } from '../../commandes/touches';
import { lugeEcrite as e } from '../../etat/etat-luge';
import { indexeAppuis, kickList } from '../../ride/appuis/tremplins-poses';
import {
  airLog,
  etatChaine,
  trickAir,
  trickAjoute,
  trickCasse,
  trickRepart,
} from '../../ride/figures/chaine-tricks';
import { lugePosee } from '../../ride/glisse/remise-luge';
import { etatCroix, plaqLog } from '../../ride/vol/rotation-verdict';
import { switchImage } from '../../ride/vol/rotations';
import { volPas } from '../../ride/vol/vol';
import { pasEssai } from './pas-simulation';

/**
 * Speed in km/h for `e.s` at 1, so the start at 65 km/h sets about 0.38.
 */
const KMH = 172.8;
/** The kicker adds the rest. */
const DEPART_KMH = 65;
const LT = 6;
const RT = 7;

/** Height of the kicker's deck above the snow, `s` metres along it. */
function rampe(s: number): number {
  // Climbs at 28° over 4.4 m to about 2.34 m, then runs level at 2.4 m.
  const monte = Math.tan((28 * Math.PI) / 180);
  return s < 4.4 ? s * monte : 2.4;
}

/** A kicker on the slope, 20 m ahead of the start. */
function poseKicker(): void {
  // 5 points across, 1 m apart, and 61 along, 0.1 m apart: a deck 4 m wide and 6 m long.
  const [nx, nz, pas] = [5, 61, 0.1];
  const z0 = 20;
  kickList.length = 0;
  const h = new Float32Array(nx * nz);
  for (let k = 0; k < h.length; k++) {
    // Points are stored row by row across the slope: index 57 falls in row 11, so 1.1 m along the
    // kicker.
    const s = Math.floor(k / nx) * pas;
    h[k] = -(z0 + s) * PENTE + rampe(s);
  }
  kickList.push({
    x0: -2,
    z0,
    pas: 1,
    pasZ: pas,
    nx,
    nz,
    h,
    hMax: Math.max(...h),
    plein: h.length,
    cx: 0,
    cz: z0 + 3,
    r2: 30,
  });
  // Comes after the change, as the index is built from the list.
  indexeAppuis();
}

function lance(kmh: number): void {
  // The middle of the map is 0 m in both directions, and a yaw of 0 looks down the slope at the
  // kicker.
  lugePosee(0.5, 0.5, 0);
  e.started = e.moving = true;
  e.tRun = 1;
  e.s = kmh / KMH;
}

function gachette(i: number, value: number): void {
  manette.buttons[i] = { pressed: value > 0, value };
}

/**
 * Flies off the kicker and lands, with trigger `i` held for `tenue` seconds: a second is a turn.
 * `fait` runs after each step.
 */
function vole(i = RT, tenue = 0, fait: () => void = () => {}): void {
  // Gives up after 5 s without a take-off, and the next line then fails.
  for (let n = 0; n < 300 && !e.airborne; n++) pasEssai();
  expect(e.airborne).toBe(true);
  for (let n = 0; e.airborne; n++) {
    // Held time becomes whole steps: 0.42 s is 25 steps, about 150° of turn.
    gachette(i, n < Math.round(tenue * 60) ? 1 : 0);
    pasEssai();
    fait();
  }
  // A flight shorter than `tenue` lands with the trigger still held, and the next ride would start
  // that way.
  gachette(i, 0);
}

const chaine = (): string => etatChaine.combo.map((f) => f.type).join(' ');

beforeEach(() => {
  for (const k of Object.keys(keys)) keys[k] = false;
  poseKicker();
  trickRepart();
  lance(DEPART_KMH);
});

test('off a kicker at 110 km/h there is time for a full turn, which pays points and speed', () => {
  vole();
  // `e` is one shared object that the second ride overwrites, so the speed of the plain flight is
  // copied now.
  const { s, airT } = { ...e, airT: airLog.at(-1) };
  expect(airT).toBeGreaterThan(1.1);
  expect(chaine()).toBe('');

  lance(DEPART_KMH);
  vole(RT, 2);
  expect(e.spinFin).toBeLessThan(0);
  expect(chaine()).toBe('rot air');
  expect(e.s).toBeGreaterThan(s + 0.2);
  // The snow closes the chain after 0.9 s, to the step.
  for (let n = 0; n < 53; n++) pasEssai();
  // 0.9 s are 54 steps: after 53 nothing is paid yet, and the next step pays.
  expect(e.score).toBe(0);
  pasEssai();
  expect(e.score).toBe(325 + 107);
});

// The third column is seconds on the trigger, so also turns. Half a turn lands backwards, a
// quarter or three quarters lands across and fails, and 0.05 s is 3 steps, 18°, too little to
// count as a trick or a failure.
test.each([
  ['a quarter turn', LT, 0.25, { on: 0, ratee: true, figures: '' }],
  ['a half-turn', LT, 0.5, { on: 1, ratee: false, figures: 'rot air' }],
  ['a half-turn, 29° short', RT, 0.42, { on: 1, ratee: false, figures: 'rot air' }],
  ['three quarters', RT, 0.75, { on: 0, ratee: true, figures: '' }],
  ['a touch of the trigger', RT, 0.05, { on: 0, ratee: false, figures: '' }],
])('%s', (_nom, cote, tenue, { on, ratee, figures }) => {
  // The flag outlives a test, so an old failure must not pass for a new one.
  etatCroix.ratee = false;
  vole(cote, tenue);
  expect([e.switchOn, etatCroix.ratee, chaine()]).toEqual([on, ratee, figures]);
  if (on) expect(e.switchCote).toBe(cote === LT ? 1 : -1);
});

test('each real landing is noted, with what kept it from being clean', () => {
  vole(LT, 0.42);
  expect(plaqLog.at(-1)).toMatchObject({ refus: 'axe', demi_tours: 1 });
  lance(DEPART_KMH);
  vole(LT, 0.5);
  expect(plaqLog.at(-1)).toMatchObject({ axe_deg: 0, refus: 'pas de demi-tour' });
});

test('27 steps in the air make 0.45 s, and count', () => {
  trickAjoute({ type: 'rot', demi: 1 });
  // Calls the flight step alone, without a ride. Sixtieths added one by one may miss 0.45 by a
  // rounding error, and the limit has to count as reached even so.
  for (let n = 0; n < 27; n++) volPas(0);
  trickAir();
  expect(chaine()).toBe('rot air');
});

test('backwards, a quarter turn brings the rider round again, and is no failure', () => {
  etatCroix.ratee = false;
  // Starts the flight backwards. The same quarter turn fails when the rider starts forward.
  e.switchOn = 1;
  vole(RT, 0.25);
  expect([e.switchOn, etatCroix.ratee, chaine()]).toEqual([0, false, '']);
});

test('the drawn rider never jumps, and ends forward or backwards', () => {
  // The drawn heading is a sum of three parts. At a landing turn may pass from one to another, so
  // only the sum has to stay smooth.
  const dessin = (): number => e.ryaw + e.spin + e.switchVis;
  let t = 1000;
  let avant = dessin();
  let saut = 0;
  const image = (): void => {
    t += 1000 / 60;
    switchImage(t);
    // Takes the shorter way round: a change of 6.2 rad counts as 0.08, since a whole turn looks
    // the same.
    const d = Math.abs(dessin() - avant) % (2 * Math.PI);
    saut = Math.max(saut, Math.min(d, 2 * Math.PI - d));
    avant = dessin();
  };
  image();
  vole(LT, 0.42, image);
  for (let n = 0; n < 25; n++) {
    pasEssai();
    image();
  }
  // At most 0.15 rad, under 9°, from one image to the next, through flight, landing and the 25
  // steps after it.
  expect(saut).toBeLessThan(0.15);
  expect([e.switchVis, e.switchTete]).toEqual([Math.PI, 1]);
});

test('a flight that hits something pays nothing but its rotation', () => {
  let n = 0;
  vole(RT, 0.5, () => {
    // Breaks the trick at the tenth step in the air: the rotation is kept at the landing, the air
    // time is not.
    if (++n === 10) trickCasse();
  });
  expect(chaine()).toBe('rot');
  // On the ground the same call empties the chain, and nothing has been paid.
  trickCasse();
  expect([chaine(), e.score]).toEqual(['', 0]);
});

test('the same gestures give the same ride at any image rate', () => {
  /** Where the ride stands after 6 s at `hz` images a second. */
  const descend = (hz: number) => {
    trickRepart();
    lance(DEPART_KMH);
    let joues = 0;
    for (let i = 1; i <= 6 * hz; i++) {
      // Called once per image, so its calls differ between rates. The equal results below show
      // that it changes nothing in the ride.
      switchImage((i * 1000) / hz);
      // Plays the steps due by the end of image `i`: two per image at 30 a second, while at 144
      // the fifth image has seen 2.08 and so two in all. The 1e-6 keeps a rounding error from
      // putting a step off to the next image.
      for (; joues < Math.floor((i * 60) / hz + 1e-6); joues++) {
        // Gestures hang on the step's number, not on the image. The trigger is held for steps 83
        // to 112, 30 steps or half a turn.
        keys.ArrowLeft = joues > 30 && joues < 40;
        gachette(RT, joues > 82 && joues < 113 ? 1 : 0);
        pasEssai();
      }
    }
    const { rx, rz, ry, s, ryaw, tyaw, switchOn, score } = e;
    return { rx, rz, ry, s, ryaw, tyaw, switchOn, score };
  };
  const reference = descend(60);
  expect(reference).toMatchObject({ switchOn: 1, score: expect.any(Number) });
  expect(reference.score).toBeGreaterThan(0);
  // Exact equality, with no tolerance: the steps and their input are the same, so every digit must
  // be.
  expect(descend(30)).toEqual(reference);
  expect(descend(144)).toEqual(reference);
});
