/*
 * Runs single stones over simple ground in steps of 1/120 s and checks bounces, rest, take-off and
 * contact. Each run changes its stone in place, so every case builds a new one.
 */
import { expect, test } from 'vitest';
import {
  contactPierre,
  creeTerrain,
  type PierreRoulante,
  pasPierre,
  spinPierre,
  terrainPierre,
} from './pierre-roulante';

const W = 5000;
const pas = 1 / 120;

function pierre(v: number, hb: number, sol: (u: number) => number): PierreRoulante {
  const b: PierreRoulante = {
    x: 0,
    z: 0,
    dx: 1,
    dz: 0,
    v,
    vx: v,
    vy: 0,
    vz: 0,
    wx: 0,
    wy: 0,
    wz: 0,
    taille: 1,
    vol: hb > 0,
    altitude: sol(0.5) + hb,
    hb,
    repos: false,
  };
  spinPierre(b, terrainPierre(sol, W, 0, 0, 0.44, creeTerrain()));
  return b;
}

const plat = (): number => 0;
const pente = (p: number) => (u: number) => -p * (u - 0.5) * W;

test('a dropped stone hops a quarter as high each time, then lies', () => {
  // A bounce gives back half the speed, thus a quarter of the height: 1.25 m, then 0.31, then
  // 0.08.
  const b = pierre(0, 1.25, plat);
  const sommets: number[] = [];
  let monte = false;
  for (let k = 0; k < 600; k++) {
    const avant = b.hb;
    pasPierre(plat, W, b, pas);
    // A top is the last height before the stone sinks again; the first drop doesn't count, since
    // nothing rose before it.
    if (monte && b.hb < avant) sommets.push(avant);
    monte = b.hb > avant;
  }
  expect(sommets[0]).toBeCloseTo(0.31, 1);
  expect(sommets[1]).toBeCloseTo(0.08, 1);
  expect([b.repos, b.vol, b.hb]).toEqual([true, false, 0]);
});

test.each([
  ['stops on a slope that holds it', 0.25, true],
  ['never stops on a steeper one', 0.5, false],
])('a rolling stone %s', (_nom, p, repos) => {
  // Friction of 0.32 lies between both slopes: 0.25 can hold a stone, 0.5 can't.
  const b = pierre(8, 0, pente(p));
  for (let k = 0; k < 120 * 30; k++) pasPierre(pente(p), W, b, pas);
  expect(b.repos).toBe(repos);
  if (!repos) expect(b.v).toBeGreaterThan(8);
});

test('a fast stone flies over an edge that a slow one follows', () => {
  // Past the edge the ground curves by -0.1 per metre, so following it takes 0.4 m/s² at 2 m/s but
  // 62.5 at 25, more than gravity gives.
  const bord = (u: number): number => -0.05 * Math.max(0, (u - 0.5) * W) ** 2;
  const vole = (v: number): boolean => {
    const b = pierre(v, 0, bord);
    for (let k = 0; k < 60; k++) {
      pasPierre(bord, W, b, pas);
      if (b.vol) return true;
    }
    return false;
  };
  expect([vole(2), vole(25)]).toEqual([false, true]);
});

test('a rider who passes through a stone between two images is hit', () => {
  expect(contactPierre(-5, 0.2, 5, 0.2, 0.9)).toBe(true);
  expect(contactPierre(-5, 1, 5, 1, 0.9)).toBe(false);
  // The nearest point stays within the step: this one starts 2 m off and moves away.
  expect(contactPierre(2, 0, 5, 0, 0.9)).toBe(false);
});
