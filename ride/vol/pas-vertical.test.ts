/*
 * Drives vstep over made-up ground profiles to check when the sled leaves the snow, how high it
 * flies and what landing does to its speed. Each scene sets ground and speed through lance, then
 * advances with pas. Ground, sled and settings are module state shared between tests, so whatever
 * a test changes outlives it unless reset.
 */
import { beforeEach, describe, expect, test, vi } from 'vitest';

const monde = vi.hoisted(() => ({ sol: (_z: number): number => 0 }));
vi.mock('../../terrain/dessin/sol-dessine', () => ({
  hDessine: (_u: number, v: number) => monde.sol((v - 0.5) * 5000),
  hDessineXZ: (_x: number, z: number) => monde.sol(z),
}));

import { lugeEcrite as e, MOVE_SCALE } from '../../etat/etat-luge';
import { lugePosee } from '../glisse/remise-luge';
import { graviteEssai, OLLIE_H_MAX, POP_JUMP_GAIN } from './ollie-reglages';
import { reglages, vstep } from './pas-vertical';

const KMH = 172.8;

/** Moves the sled toward +z and plays the vertical half alone. */
function pas(n = 1): void {
  for (let i = 0; i < n; i++) {
    // monteeSol measures the way made from this place, so it must be stored before rz moves, or a
    // wall couldn't be told from a slope.
    e.avantRelief.z = (e.rz - 0.5) * 5000;
    e.rz += e.s * MOVE_SCALE;
    vstep(monde.sol((e.rz - 0.5) * 5000));
  }
}

function lance(kmh: number, sol: (z: number) => number): void {
  monde.sol = sol;
  lugePosee(0.5, 0.5, 0);
  e.started = true;
  // Past RODAGE_S, or verrou would refuse the take-off.
  e.tRun = 1;
  e.s = kmh / KMH;
}

/** Plays until the sled is in the air; false when it stays on the snow. */
function decolle(pasMax = 200): boolean {
  for (let i = 0; i < pasMax && !e.airborne; i++) pas();
  return e.airborne;
}

/** A ramp of `pente` over 12 m, then level ground. */
const levre = (pente: number) => (z: number) => Math.min(12, Math.max(0, z - 20)) * pente;

beforeEach(() => void graviteEssai(1.5));

describe('leaving the snow', () => {
  // The threshold is 0.15 × 0.65 = 0.0975: 0.09 earns nothing, while 0.12 lies 43 % of the way to
  // a full jump.
  test.each([
    [0.09, false],
    [0.12, true],
    [0.15, true],
  ])('on the flat a flick of %f jumps: %s', (pop, saute) => {
    lance(60, () => 0);
    e.crestPop = pop;
    pas();
    expect(e.airborne).toBe(saute);
  });

  test('a full flick lifts the sled as high as a rail for 25 steps', () => {
    lance(60, () => 0);
    e.crestPop = 1.12;
    pas(25);
    expect(e.airborne).toBe(true);
    // Weight acts in whole steps, so the peak stays below the 0.86 m of the continuous formula: 12
    // × 0.1326 − 78 × 0.01021875 ≈ 0.794.
    expect(e.airPeak).toBeCloseTo(0.794, 3);
    pas();
    expect([e.airborne, e.ry, e.vy]).toEqual([false, 0, 0]);
  });

  test.each([0.1, 0.2, 0.35])('on a lip of slope %f it gives no less', (pente) => {
    lance(110, levre(pente));
    while (e.rz < 0.5 + 32 / 5000) pas();
    e.crestPop = 1.12;
    expect(decolle()).toBe(true);
    expect(e.vy).toBeGreaterThanOrEqual(POP_JUMP_GAIN * 1.12);
  });

  test.each([
    ['a gentle roller', 60, 0.1, 0, false],
    ['a kicker at speed', 110, 0.35, 0, true],
    ['the same, leaning back', 110, 0.35, -1, false],
  ])('%s', (_nom, kmh, pente, poids, vole) => {
    lance(kmh, levre(pente));
    e.pWeight = poids;
    expect(decolle()).toBe(vole);
  });

  // The ground must drop away faster than the sled falls; or any lip will do, but a weaker one than today.
  test.each([
    [110, true, true, true],
    [95, true, false, true],
    [70, false, false, true],
  ])('at %d km/h a lip throws the sled: %s; by the first launch: %s, %s', (kmh, ...attendu) => {
    // Each entry is laid over the one before, so the order counts: the third still has
    // ENABLE_JUMP_V2 off. Only the V2 floor grows with the flight weight, which is why 70 km/h
    // passes the third law but not the first.
    const lois = [
      { ENABLE_JUMP_V2: true },
      { ENABLE_JUMP_V2: false },
      { LAUNCH_REQUIRE_CENTRI: false },
    ];
    const vole = lois.map((loi) => {
      Object.assign(reglages, loi);
      lance(kmh, levre(0.35));
      return decolle();
    });
    // Restored before the assertion, so that a failure can't leak these laws into later tests.
    Object.assign(reglages, { ENABLE_JUMP_V2: true, LAUNCH_REQUIRE_CENTRI: true });
    expect(vole).toEqual(attendu);
  });

  // The rise of 2 m exceeds the step's way, so monteeSol counts it as 0, yet suitLeSol still sets
  // the sled on top.
  test('a wall higher than the way made in a step throws nobody up', () => {
    lance(110, (z) => (z > 20 ? 2 : 0));
    expect(decolle()).toBe(false);
    expect(e.ry).toBe(2);
  });

  test('a jump asked for just after the lip still counts, once', () => {
    lance(110, levre(0.35));
    decolle();
    const vy = e.vy;
    pas(3);
    e.crestPop = 0.5;
    pas();
    const gain = POP_JUMP_GAIN * 0.5;
    // Four steps of weight, each 24.525 × 1.5 / 3600, plus one late flick. That flick disarms
    // coyoteArme, so the next one adds nothing.
    expect(e.vy).toBeCloseTo(vy - 4 * 0.01021875 + gain, 6);
    e.crestPop = 0.5;
    pas();
    expect(e.vy).toBeLessThan(vy - 4 * 0.01021875 + gain);
  });

  test('a jump turns speed upwards, it adds none', () => {
    lance(60, () => 0);
    const avant = (e.s * MOVE_SCALE * 5000) ** 2;
    e.crestPop = 1;
    pas();
    expect((e.s * MOVE_SCALE * 5000) ** 2 + e.vy ** 2).toBeCloseTo(avant, 9);
  });
});

describe('landing', () => {
  /** Lands at 100 km/h from a flight that began along `pente`; returns the share of speed kept. */
  function tombe(pente: number, reglage: () => void = () => {}): number {
    lance(100, (z) => -z * pente);
    e.airborne = true;
    // The path runs parallel to the slope, so weight alone closes this gap, in about nine steps:
    // 45 × 0.01021875 = 0.46.
    e.ry += 0.4;
    e.vy = -e.s * MOVE_SCALE * 5000 * pente;
    e.simPitch = Math.atan(pente);
    reglage();
    const avant = e.s;
    while (e.airborne) pas();
    return e.s / avant;
  }

  test('along the slope it pays, on the flat it costs', () => {
    expect(tombe(0.3)).toBeGreaterThan(1.01);
    expect(tombe(0)).toBeLessThan(0.95);
  });

  test('the snow must let go before the next take-off', () => {
    tombe(0);
    // vstep multiplies this by 0.82 before verrou reads it: from 0.3 the next step still sees
    // 0.246, above LAND_COMP_READY, and the fourth sees 0.136.
    expect(e.landComp).toBeGreaterThan(0.3);
    e.crestPop = 1;
    pas();
    expect(e.airborne).toBe(false);
    pas(12);
    e.crestPop = 1;
    pas();
    expect(e.airborne).toBe(true);
  });
});

test('another flight weight keeps the height of the ollie', () => {
  for (const f of [1, 2, 3]) {
    expect(graviteEssai(f).ollie_hauteur_m).toBe(OLLIE_H_MAX);
    expect(graviteEssai(f).g_jeu_vol).toBeCloseTo(24.525 * f, 1);
  }
  expect(graviteEssai(2.5).gravite).toBe(1);
});
