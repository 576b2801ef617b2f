/*
 * Rides the real sled physics step by step on invented grounds and checks the speeds, angles and
 * counters that come out. The drawn ground, its slope, the ice and the gamepad are replaced; the
 * rest of the ride runs as it is. `lance` puts a moving sled on a ground, `pas` holds keys and
 * advances it, 60 steps to the second, and the tests then read the shared sled state `e`. That
 * state, `monde`, `keys`, `manette` and the flags outlive a test, so each test must set up what it
 * depends on.
 */
import { afterAll, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';

// The ride on grounds of our own: `monde.sol` gives the height at x, z in metres.
const monde = vi.hoisted(() => ({ sol: (_x: number, _z: number): number => 0, glace: 0 }));
/**
 * Map coordinates run from 0 to 1 with the centre at 0.5, so 0.2 becomes -1500 m. The mock
 * factories are hoisted above this constant and may use it only inside the functions they return.
 */
const metre = (c: number): number => (c - 0.5) * 5000;
vi.mock('../../terrain/dessin/sol-dessine', () => ({
  hDessine: (u: number, v: number) => monde.sol(metre(u), metre(v)),
}));
// Central differences over one metre, so `gx` and `gz` are rise per metre and point uphill. The
// result goes into the caller's object `p`; nothing is returned.
vi.mock('../../terrain/dessin/pente', () => ({
  gradAt(u: number, v: number, p: { gx: number; gz: number; steep: number }) {
    const h = (dx: number, dz: number): number => monde.sol(metre(u) + dx, metre(v) + dz);
    p.gx = h(0.5, 0) - h(-0.5, 0);
    p.gz = h(0, 0.5) - h(0, -0.5);
    p.steep = Math.hypot(p.gx, p.gz);
  },
}));
vi.mock('../../terrain/neige/glace-ici', () => ({ iceFactorAt: () => monde.glace }));
// The arrow looks up `manette` when it is called, because that constant is initialised further
// down.
vi.stubGlobal('navigator', { getGamepads: () => [manette] });

import { keys } from '../../commandes/touches';
import { drapeaux } from '../../commun/drapeaux';
import { BASE_SPEED, lugeEcrite as e, leanMax, MAX_SPEED, MOVE_SCALE } from '../../etat/etat-luge';
import { solKickU } from '../appuis/sol-jouable';
import { vstep } from '../vol/pas-vertical';
import { passagePrevu, prevoitGlisse } from './glisse-prevision';
import { horloges } from './parcours-luge';
import { pasLuge } from './pas-luge';
import { physics } from './physique-lugeur';
import { lugePosee } from './remise-luge';
import { COAST_DRAG_C, FRIC_MU, GRAV_DRIFT, SLOPE_ACCEL, UPHILL_BRAKE } from './vitesse';

/**
 * Axis 0 is sideways, -1 for left; axis 1 is 1 when the stick is pulled fully back.
 */
const manette = { connected: true, index: 0, axes: [0, 0, 0, 0], buttons: [] as object[] };
/**
 * Turns `e.s` into km/h: one unit is 48 m/s, and 48 × 3.6 = 172.8. At 100 km/h `e.s` is about
 * 0.579.
 */
const KMH = 172.8;
const plat = (): number => 0;
/** Ground that falls toward +z. */
const pente = (degres: number) => (_x: number, z: number) =>
  -z * Math.tan((degres * Math.PI) / 180);

function pas(n: number, tenues: string[] = []): void {
  // Keys from an earlier call are released first, so a call without `tenues` is also how a test
  // lets go.
  for (const k of Object.keys(keys)) keys[k] = false;
  for (const k of tenues) keys[k] = true;
  for (let i = 0; i < n; i++) {
    physics();
    vstep(solKickU(e.rx, e.rz));
  }
}

/** A sled that already rides, at `kmh` toward +z. */
function lance(kmh: number, sol: (x: number, z: number) => number): void {
  // The ground changes before the sled is put down on it. Speed and `started` come after
  // `lugePosee`, which resets both.
  monde.sol = sol;
  lugePosee(0.5, 0.2, 0);
  e.started = true;
  e.moving = true;
  e.tRun = 1;
  e.s = kmh / KMH;
}

// The step without input lets the controls be seen released before the next test presses them.
// `monde.sol` is not reset and stays what the last test made it.
beforeEach(() => {
  monde.glace = 0;
  manette.axes = [0, 0, 0, 0];
  pas(1);
});

describe('speed', () => {
  // The sled feels 0.92 of a slope.
  test.each([
    [0.0875, 86],
    [0.1405, 124.7],
    [0.2126, 152.7],
    [0.2792, 171.2],
  ])('a felt slope of %f carries the sled to %f km/h', (sentie, kmh) => {
    // `profilGlisse` weighs its two stretches of ground by 0.64 and 0.28, which gives the 0.92 on
    // an even slope. Dividing by it makes the felt slope exactly `sentie`. The sled starts 15 km/h
    // too slow and has 40 s to settle.
    lance(kmh - 15, (_x, z) => (-z * sentie) / 0.92);
    pas(2400);
    expect(e.s * KMH).toBeCloseTo(kmh, 0);
  });

  test('on the flat the sled rests until the rider leans, then never stops gliding', () => {
    monde.sol = plat;
    lugePosee(0.5, 0.2, 0);
    pas(60);
    expect([e.s, e.started]).toEqual([0, false]);
    lance(103.7, plat);
    pas(400);
    expect(e.s * KMH).toBeCloseTo(48.9, 1);
  });

  test('a climb stops it', () => {
    lance(60, pente(-8));
    pas(200);
    expect(e.s).toBe(0);
  });

  test('the forecast goes where a sled goes that nobody steers', () => {
    const sol = pente(8);
    lance(100, sol);
    const pentes = { gx: 0, gz: -Math.tan((8 * Math.PI) / 180), steep: 0.1405 };
    const h = (u: number, v: number): number => sol(metre(u), metre(v));
    // `dz` is 2 on purpose: the forecast must bring the direction to length 1 itself. Place and
    // speed are copied here, before `pas` moves the sled.
    const depart = { x: 0, z: metre(e.rz), dx: 0, dz: 2, v: e.s * 48 };
    const regles = {
      move: MOVE_SCALE,
      base: BASE_SPEED,
      max: MAX_SPEED,
      gravDrift: GRAV_DRIFT,
      slope: SLOPE_ACCEL,
      uphill: UPHILL_BRAKE,
      mu: FRIC_MU,
      drag: COAST_DRAG_C,
      dameeK: 1,
    };
    const terrain = { h, gradient: () => pentes, damee: null };
    // Five seconds of forecast are compared with the 300 steps below.
    const prevu = passagePrevu(prevoitGlisse(depart, 5000, terrain, regles), 5);
    pas(300);
    expect(metre(e.rz)).toBeCloseTo(prevu.z, 0);
    expect(e.s * 48).toBeCloseTo(prevu.v, 1);
  });

  test('the cap leaves a boost to the drag', () => {
    lance(229, plat);
    pas(1);
    // A hard cut at the cap would show in this first step; drag takes less than 1 km/h of the
    // boost here.
    expect(e.s * KMH).toBeGreaterThan(228);
    pas(60);
    expect(e.s * KMH).toBeLessThan(198.7);
  });
});

describe('brake', () => {
  test.each([
    ['key', ['KeyS'], 0],
    ['stick', [], 1],
  ])('the %s stops the sled and holds it on the steepest slope', (_nom, touches, stick) => {
    lance(150, pente(24));
    manette.axes = [0, stick, 0, 0];
    pas(150, touches);
    expect(e.s * KMH).toBeLessThan(0.5);
    // At rest `deriveGlisse` is at its largest, so stopping isn't enough. `tenueLaterale` must
    // bring the slide toward 0 as `bdDig` nears 1, or the sled would creep down the slope.
    const ici = e.rz;
    pas(60, touches);
    expect(Math.abs(e.rz - ici) * 5000).toBeLessThan(0.5);
  });

  // From 0.579, 23 steps mean a loss of about 0.025 a step and 46 steps about half of that, since
  // the key adds `FREIN_TOUCHE` to what the stick does. A brake that weakened with speed would
  // miss the last check.
  test.each([
    ['key', ['KeyS'], 0, 23],
    ['stick', [], 1, 46],
  ])('on the flat the %s takes the same speed in each step', (_nom, touches, stick, arret) => {
    lance(100, plat);
    manette.axes = [0, stick, 0, 0];
    pas(arret - 8, touches);
    expect(e.s * KMH).toBeGreaterThan(5);
    pas(8, touches);
    expect(e.s * KMH).toBeLessThan(2);
  });

  test('back and to one side, the tail slides out and the path turns', () => {
    lance(100, plat);
    manette.axes = [-1, 1, 0, 0];
    pas(12);
    // Left is negative for `steer` but positive for yaw. At full brake the path turns 1.7 / 60 ≈
    // 0.028 rad a step, while the nose heads for 0.3 rad beyond it.
    expect(e.tyaw).toBeGreaterThan(0.1);
    expect(e.ryaw - e.tyaw).toBeGreaterThan(0.1);
    expect(e.lastScrub).toBeGreaterThan(0);
  });
});

describe('steering', () => {
  /** Full right at a steady 100 km/h. */
  function droite(n: number): void {
    for (let i = 0; i < n; i++) {
      // Speed is set again before each step, so that drag and the cost of the turn can't shift the
      // expected angles.
      e.s = 100 / KMH;
      pas(1, ['ArrowRight']);
    }
  }

  test('the lean asks for the turn, then the edge lets go', () => {
    lance(100, plat);
    droite(10);
    expect([e.carveLean, e.g2Slip]).toEqual([expect.closeTo(0.508, 2), 0]);
    expect(e.yawRate).toBeCloseTo(-0.44, 1);
    droite(50);
    expect(e.carveLean).toBeCloseTo(0.72, 2);
    // A settled slip of 0.342 means that the lean asks for 1.342 times the grip of 16, about 21.5
    // m/s². The path then turns at 16 / 27.8^0.895 × 1.24 ≈ 1.01 rad/s.
    expect(e.g2Slip).toBeCloseTo(0.342, 2);
    expect(e.yawRate).toBeCloseTo(-1.01, 1);
    expect(e.ryaw).toBeLessThan(e.tyaw - 0.25);
  });

  test('a clean carve costs nothing, a slide does', () => {
    lance(100, plat);
    pas(12, ['ArrowRight']);
    // Exactly 0: while the edge holds, `aLat` stays at `TURN_CARVE_ALAT`, and `coutVirage` charges
    // only what lies above it.
    expect(e.lastScrub).toBe(0);
    pas(20, ['ArrowRight']);
    expect(e.lastScrub).toBeGreaterThan(0.005);
  });

  test('linked turns raise the gain, and one is forgotten after the other', () => {
    lance(100, plat);
    for (let i = 0; i < 8; i++) pas(30, [i % 2 ? 'ArrowLeft' : 'ArrowRight']);
    // Eight leans make seven changes of edge, held at `G2_FLOW_MAX`. The 75 steps that follow last
    // 1.25 s, enough to forget one turn at 1.15 s each but not two.
    expect(e.g2Flow).toBe(4);
    pas(75);
    expect(e.g2Flow).toBe(3);
    pas(240);
    expect(e.g2Flow).toBe(0);
  });

  test('one slip gives one kick, when the edge grips again', () => {
    lance(100, plat);
    // With no lean the slip shrinks to 0.78 of itself each step. The first step leaves 0.39, above
    // the 0.35 that arms the kick; the sixth leaves 0.113, below the 0.12 that releases it.
    e.g2Slip = 0.5;
    const gains: number[] = [];
    for (let i = 0; i < 40; i++) {
      const avant = e.s;
      pas(1);
      if (e.s > avant + 0.01) gains.push(i);
    }
    expect(gains).toHaveLength(1);
  });

  test('ice takes the grip', () => {
    lance(100, plat);
    monde.glace = 1;
    droite(30);
    // Full ice leaves 0.08 of the grip, 1.28 m/s². Even with the sliding tail's factor of 1.7 that
    // turns the path at only about 0.11 rad/s.
    expect(e.g2Slip).toBeGreaterThan(0.9);
    expect(Math.abs(e.yawRate)).toBeLessThan(0.15);
  });

  test('before the start the sled turns on the spot', () => {
    monde.sol = plat;
    lugePosee(0.5, 0.5, 0);
    pas(30, ['KeyD']);
    // 30 steps of 0.032 rad. Nose and path must turn together, or the sled would set off skidding.
    expect([e.ryaw, e.tyaw]).toEqual([expect.closeTo(-0.96, 6), expect.closeTo(-0.96, 6)]);
    expect([e.rx, e.s]).toEqual([0.5, 0]);
  });

  // Several inputs to the left still make -1, and opposite ones cancel, also between key and
  // stick.
  test.each([
    [['KeyQ', 'KeyA'], 0, -1],
    [['ArrowLeft', 'KeyD'], 0, 0],
    [['ArrowLeft', 'KeyQ'], -1, -1],
    [['KeyD'], -1, 0],
  ])('%j with the stick at %i steers %i', (touches, stick, attendu) => {
    lance(60, plat);
    manette.axes = [stick, 0, 0, 0];
    pas(1, touches);
    expect(e.lastSteer).toBe(attendu);
  });
});

describe('the first carve', () => {
  beforeAll(async () => {
    // The first step with the flag off starts the imports that this carve needs, and the wait lets
    // them finish before a test measures it.
    drapeaux.ENABLE_GLISSE_V2 = false;
    lance(60, plat);
    pas(1);
    await vi.dynamicImportSettled();
  });
  // The flag is shared, so later tests would otherwise ride on the wrong carve. `void` keeps the
  // hook from returning the assigned value.
  afterAll(() => void (drapeaux.ENABLE_GLISSE_V2 = true));

  /** Full right for `n` steps at a steady speed. */
  function droite(kmh: number, n: number): void {
    for (let i = 0; i < n; i++) {
      e.s = kmh / KMH;
      pas(1, ['ArrowRight']);
    }
  }

  test('at 100 km/h the edge can’t hold a full lean: a wide turn that costs speed', () => {
    lance(100, plat);
    droite(100, 300);
    const v = 100 / 3.6;
    expect(e.carveLean).toBeCloseTo(leanMax(), 3);
    expect(-e.yawRate).toBeCloseTo(0.324, 3);
    expect(v / -e.yawRate).toBeCloseTo(86, 0);
    expect(pasLuge.aLat).toBeCloseTo(17.51, 2);
    expect(pasLuge.charge).toBeCloseTo(17.51 / 8.99, 2);
    expect(e.vLat).toBeCloseTo(v * Math.sin(0.574), 1);
    expect(e.rtSkid).toBeCloseTo(0.948, 3);
    // `coutVirage` gives 0.0012 × (17.51 - 4) = 0.0162.
    expect(e.lastScrub).toBeCloseTo(0.0162, 4);
  });

  test('the lean comes slower, and slower still from the other edge', () => {
    lance(0, plat);
    droite(0, 5);
    expect(e.carveLean).toBeCloseTo(0.19, 2);
    droite(0, 15);
    expect(e.carveLean).toBeCloseTo(0.475, 3);
    const avant = e.carveLean;
    pas(1, ['ArrowLeft']);
    // The lean covers 0.07 of the way to -0.62, slowed to 0.45 of that because it comes from the
    // other edge.
    expect(avant - e.carveLean).toBeCloseTo(0.45 * 0.07 * (avant + 0.62), 6);
  });

  test('on ice it hardly turns, and the nose goes round', () => {
    monde.glace = 1;
    lance(100, plat);
    droite(100, 120);
    expect(pasLuge.charge).toBeCloseTo(17.51 / 0.72, 0);
    expect(-e.yawRate).toBeLessThan(0.03);
    // Headings aren't wrapped here, so a gap above 2π is a whole turn of the nose.
    expect(e.tyaw - e.ryaw).toBeGreaterThan(2 * Math.PI);
  });
});

describe('pumping', () => {
  /** Rollers down a gentle slope, a bump every 12 m. */
  const bosses = (_x: number, z: number): number => -0.12 * z + 0.06 * Math.sin((z * Math.PI) / 6);

  /** Pushes forward every second, without the back lean that would make it a jump. */
  function pompe(n: number): void {
    for (let i = 0; i < n; i++) {
      pas(12, ['ArrowUp']);
      pas(48);
    }
  }

  test('a push on a bump pays, on a smooth slope it does not', () => {
    // tan 6.8° is about 0.12, the mean slope of `bosses`, so the bumps alone make the difference
    // in speed.
    lance(80, pente(6.8));
    pompe(1);
    const lisse = e.s;
    expect(e.pumpStreak).toBe(0);
    lance(80, bosses);
    pompe(1);
    expect(e.pumpStreak).toBe(1);
    expect((e.s - lisse) * KMH).toBeGreaterThan(30);
  });

  test('the third good pump arms the GO, which wants a fresh press on the snow', () => {
    lance(80, bosses);
    pompe(2);
    pas(1, ['ShiftLeft']);
    expect(e.pumpStreak).toBe(2);
    pompe(1);
    expect(e.pumpStreak).toBe(2.5);
    // Pretends that the button was already down, so the next press isn't a fresh one and must not
    // spend the armed 2.5.
    e.rtPrev = true;
    pas(1, ['ShiftLeft']);
    expect(e.pumpStreak).toBe(2.5);
    pas(1);
    e.s = 0.5;
    pas(1, ['ShiftRight']);
    expect(e.pumpStreak).toBe(0);
    expect(e.s * KMH).toBeCloseTo(221, -1);
  });

  test('the push that sets the sled off is no pump, the next one is', () => {
    monde.sol = bosses;
    lugePosee(0.5, 0.2, 0);
    pas(1, ['ArrowUp']);
    // `pas` doesn't run the clocks, so the test calls them itself; they set `started` once the
    // speed exceeds 0.02.
    horloges(false);
    expect(e.started).toBe(true);
    pas(11, ['ArrowUp']);
    expect(e.pumpStreak).toBe(0);
    expect(e.s * KMH).toBeLessThan(60);
    pas(48);
    pompe(1);
    expect(e.pumpStreak).toBe(1);
  });

  test('standing up after a brake is no pump', () => {
    lance(120, bosses);
    manette.axes = [0, 1, 0, 0];
    // Five braking steps set `pumpSuppress` to 0.35 s, or 21 steps, which outlasts the push of 12.
    pas(5);
    manette.axes = [0, 0, 0, 0];
    pas(12, ['ArrowUp']);
    expect(e.pumpStreak).toBe(0);
  });
});

test('a sled put back at a start keeps nothing of the ride but the wind', () => {
  lance(150, pente(12));
  pas(40, ['ArrowDown', 'ArrowRight']);
  pas(3, ['ArrowUp']);
  e.spin = 2;
  const vent = e.windNow;
  lugePosee(0.5, 0.3, 1);
  expect(e).toMatchObject({ s: 0, airborne: false, spin: 0, carveLean: 0, vy: 0 });
  expect(e).toMatchObject({ rx: 0.5, rz: 0.3, tyaw: 1, ryaw: 1, started: false, windNow: vent });
  // Read after the sled is put down: the next step must leave it on the snow near this height,
  // neither dropped nor thrown up.
  const hauteur = e.ry;
  pas(1);
  expect(e.airborne).toBe(false);
  expect(e.ry).toBeCloseTo(hauteur, 0);
});
