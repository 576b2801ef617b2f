/*
 * Plays the real simulation step on the generated mountain and checks whole descents, the wait at
 * the start, the brake, the arrival and a kicker. The terrain is built once. A ride begins with
 * `surAxe`, which sets the sled down, and goes on by calls of `pasEssai`, 60 to the second, with
 * input written into the shared `keys`. The end of a descent shows only as a call of the mocked
 * `termineDescente`, so its calls and the keys are cleared before each test.
 */
import { beforeAll, beforeEach, expect, test, vi } from 'vitest';

vi.mock('../../modes/descentes/arrivee', () => ({ termineDescente: vi.fn() }));
// Offers no gamepads, so the keys alone steer.
vi.stubGlobal('navigator', {});

import { sondeLuge } from '../../author/bancs/journal-luge';
import { keys } from '../../commandes/touches';
import { enCarte, worldMeters, wX, wZ } from '../../commun/coordonnees';
import { etatDescente } from '../../etat/etat-descente';
import { lugeEcrite as e } from '../../etat/etat-luge';
import type { CarteHauteurs } from '../../etat/etat-objets';
import { termineDescente } from '../../modes/descentes/arrivee';
import { hJeuU } from '../../ride/appuis/sol-jouable';
import { indexeAppuis, kickList } from '../../ride/appuis/tremplins-poses';
import { chronoZero } from '../../ride/glisse/parcours-luge';
import { lugePosee, lugeRetenue } from '../../ride/glisse/remise-luge';
import { computeFlowField } from '../../terrain/dessin/pente';
import { genFeatures } from '../../terrain/formes/terrain-features';
import { angleProche, POST_AXES, POST_NOMS } from '../../terrain/formes/versants';
import { mesureAltitudes } from '../../terrain/hauteurs/elevation';
import { pasEssai } from './pas-simulation';

const ARCHE_M = 180;

beforeAll(() => {
  genFeatures();
  mesureAltitudes();
  computeFlowField();
});
beforeEach(() => {
  vi.mocked(termineDescente).mockClear();
  for (const k of Object.keys(keys)) keys[k] = false;
  etatDescente.chrono = true;
  etatDescente.crTrace.length = 0;
});

/** Sets the sled on the axis of a slope, `m` metres from the summit, facing down. */
function surAxe(versant: number, m: number): void {
  const a = POST_AXES[versant];
  // Metres become a fraction of the map, whose middle, 0.5, is the summit.
  const r = m / worldMeters;
  lugePosee(0.5 + Math.cos(a) * r, 0.5 + Math.sin(a) * r, Math.PI / 2 - a);
}

/** Rides down the axis as a player would, by keys, and returns the steps to the arrival. */
function descend(versant: number, pompe: boolean): number {
  surAxe(versant, ARCHE_M);
  const cap = e.ryaw;
  for (let n = 1; n < 60 * 120; n++) {
    // Signed metres beside the axis, measured at right angles to it. The heading aimed at turns
    // back by 1 rad per 60 m, at most 0.6 rad, which is reached 36 m out.
    const ecart = Math.cos(cap) * wX(e.rx) - Math.sin(cap) * wZ(e.rz);
    const voulu = cap - Math.max(-0.6, Math.min(0.6, ecart / 60));
    const err = angleProche(voulu - e.tyaw);
    // Within 0.08 rad, under 5°, neither key is held, so the sled does not weave from side to
    // side.
    keys.ArrowLeft = err > 0.08;
    keys.ArrowRight = err < -0.08;
    // Pushes for the first 9 steps; when pumping, also for 8 steps out of every 50.
    keys.ArrowUp = n < 10 || (pompe && n % 50 < 8);
    pasEssai();
    if (vi.mocked(termineDescente).mock.calls.length > 0) return n;
  }
  // No arrival within 120 s: an infinite count fails each upper limit it is compared with.
  return Number.POSITIVE_INFINITY;
}

test.each(POST_NOMS.map((nom, i) => [nom, i] as const))(
  'from its arch, %s leads to the arrival, and pumping is faster',
  (_nom, versant) => {
    const glisse = descend(versant, false);
    expect(glisse / 60).toBeGreaterThan(30);
    expect(glisse / 60).toBeLessThan(80);
    expect(e.elapsed).toBeCloseTo(glisse / 60, 1);
    const points = etatDescente.crTrace;
    // Each point of the trace takes three numbers, the last of them the time in seconds.
    expect(points.length / 3).toBeGreaterThan(150);
    expect(points.at(-1)).toBeCloseTo(e.elapsed, 0);

    // Without this, the second descent would find the call of the first and return after one step,
    // which would pass as faster.
    vi.mocked(termineDescente).mockClear();
    expect(descend(versant, true)).toBeLessThan(glisse * 0.95);
  },
);

test.each([
  ['steering', 'ArrowLeft'],
  ['weight', 'ArrowUp'],
  ['the brake', 'KeyS'],
  ['GO', 'ShiftLeft'],
])('before a line the sled waits for a first touch: %s', (_nom, touche) => {
  /** Metres ridden in two seconds. */
  const glisse = (): number => {
    const { rx, rz } = e;
    for (let i = 0; i < 120; i++) pasEssai();
    return Math.hypot(e.rx - rx, e.rz - rz) * worldMeters;
  };
  surAxe(0, ARCHE_M);
  // The sled slides from here untouched, so the zero below comes from `lugeRetenue` and not from
  // flat ground.
  expect(glisse()).toBeGreaterThan(2);
  surAxe(0, ARCHE_M);
  lugeRetenue();
  expect(glisse()).toBe(0);
  // One step with the key down is enough: the sled then rides on with it released.
  keys[touche] = true;
  pasEssai();
  keys[touche] = false;
  expect(glisse()).toBeGreaterThan(2);
});

test.each(POST_NOMS.map((nom, i) => [nom, i] as const))(
  'the brake held from rest holds the sled on %s, and stops no clock',
  (_nom, versant) => {
    surAxe(versant, ARCHE_M);
    const { rx, rz, ryaw } = e;
    keys.KeyS = true;
    for (let i = 0; i < 300; i++) pasEssai();
    expect(Math.hypot(e.rx - rx, e.rz - rz) * worldMeters).toBeLessThan(1);
    keys.ArrowLeft = true;
    for (let i = 0; i < 30; i++) pasEssai();
    keys.ArrowLeft = false;
    expect(e.ryaw - ryaw).toBeLessThan(1.2);
    // Braking and steering at rest have not started the clock. Once `chronoZero` is called it
    // runs, although the brake is still held.
    expect(e.elapsed).toBe(0);
    chronoZero();
    for (let i = 0; i < 60; i++) pasEssai();
    expect(e.elapsed).toBeCloseTo(1);
  },
);

test('the arrival is crossed from above, once; then the snow ends', () => {
  etatDescente.chrono = false;
  surAxe(0, 2440);
  // 0.976 is 2440 / 2500, in keeping with the place where the sled has just been set.
  e.arrPrevR = 0.976;
  keys.ArrowUp = true;
  // Ten seconds, to go on well past the line: a second call would show.
  for (let i = 0; i < 600; i++) pasEssai();
  expect(termineDescente).toHaveBeenCalledTimes(1);
  expect([e.s, e.arrived, e.elapsed]).toEqual([0, true, 0]);
});

test('a kicker pushes the sled once and throws it off its end', () => {
  surAxe(3, 700);
  const n = 21;
  const x0 = wX(e.rx) + 10;
  const z0 = wZ(e.rz) - 10;
  // The deck is a square of 21 by 21 points, 1 m apart, stored row by row: index 50 is column 8 of
  // row 2. It rises 0.4 m per metre along x above the ground, from 0 at the near edge to 8 m at
  // the far one.
  const h = Float32Array.from({ length: n * n }, (_, k) => {
    const x = x0 + (k % n);
    const z = z0 + Math.floor(k / n);
    return hJeuU(enCarte(x), enCarte(z)) + 0.4 * (k % n);
  });
  const deck: CarteHauteurs = {
    x0,
    z0,
    pas: 1,
    pasZ: 1,
    nx: n,
    nz: n,
    h,
    hMax: Math.max(...h),
    plein: n * n,
    cx: x0 + 10,
    cz: z0 + 10,
    r2: 250,
  };
  kickList.push(deck);
  indexeAppuis();
  e.started = e.moving = true;
  e.s = 0.4;
  let elans = 0;
  for (let i = 0; i < 120 && !e.airborne; i++) {
    const avant = e.s;
    pasEssai();
    // Counts the steps that add more than 0.2 to the speed at once, which tells the kicker's push
    // from plain sliding.
    if (e.s > avant + 0.2) elans++;
  }
  // The list is shared, so the deck is taken out and the index rebuilt before anything is checked:
  // a failed check would otherwise leave it there.
  kickList.length = 0;
  indexeAppuis();
  expect(elans).toBe(1);
  expect([e.airborne, sondeLuge.launchKind]).toEqual([true, 'SORTIE']);
  expect(e.vy).toBeGreaterThan(0.03);
});
