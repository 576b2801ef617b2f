/*
 * Checks the motion of the falling snow from its numbers alone: flakes are seeded by a repeatable
 * generator, moved, and their places compared before and after. Most tests build their own snow
 * with `neige`, step it with `avance` or `laisse`, then read the array that the motion has
 * rewritten. The showers and the measuring of the camera are checked apart, the latter through
 * state that its module keeps between calls.
 */
import { BufferAttribute, BufferGeometry, Points, PointsMaterial, Vector3, Vector4 } from 'three';
import { expect, test } from 'vitest';
import { averse } from './chute-neige';
import {
  creeGrainesFlocons,
  creeMouvementFlocons,
  positionsFlocons,
  SNOW_BOX,
  SNOWN,
} from './flocons-mouvement';
import { cameraMesure } from './flocons-traits';

/**
 * The product stays below 2^53, so each step is exact and every run gets the same flakes. The seed
 * must not be 0, which would give 0 for ever; seed 1 gives 16807 / 2147483647 first.
 */
function suite(graine = 1): () => number {
  let s = graine;
  return () => {
    s = (s * 16807) % 2147483647;
    return s / 2147483647;
  };
}

/** Snow whose places are worked out here, where there is no graphics card. */
function neige() {
  // The attribute holds `places` itself, so a test sees each move there. It is a copy, which
  // leaves the seeds' own positions as they were.
  const graines = creeGrainesFlocons(suite());
  const places = graines.positions.slice();
  const geo = new BufferGeometry().setAttribute('position', new BufferAttribute(places, 3));
  const points = new Points(geo, new PointsMaterial());
  return { places, mouvement: creeMouvementFlocons(points, graines, { compatible: false }) };
}

const vent = { x: 0.6, z: -0.8 };

/** Farthest that a flake moved, over the edges of the box too. */
function ecart(a: Float32Array, b: Float32Array): number {
  let pire = 0;
  for (let i = 0; i < a.length; i++) {
    const d = Math.abs(a[i] - b[i]);
    // Heights are compared as they are. Sideways the shorter way round counts: from 0.1 m inside
    // one edge to 0.1 m inside the other is 0.2 m, not nearly the whole width.
    pire = Math.max(pire, i % 3 === 1 ? d : Math.min(d, 2 * SNOW_BOX - d));
  }
  return pire;
}

test('at time 0 the law gives the places that it started from', () => {
  const graines = creeGrainesFlocons(suite());
  const places = positionsFlocons(graines, new Vector4(), new Float32Array(3 * SNOWN));
  expect(ecart(places, graines.positions)).toBeLessThan(1e-3);
});

test('flakes fall and drift, and stay in their box for ever', () => {
  const { places, mouvement } = neige();
  const [x, y, z] = places;
  for (let i = 0; i < 3; i++) mouvement.avance(0.1, vent, 0.5);
  // Three steps make 0.3 s: 0.3 * (3 + 9) = 3.6 m along x and -3.6 m along z. Plain differences
  // hold only while this flake crosses no edge, which the fixed seed settles.
  expect(places[0] - x).toBeCloseTo(0.3 * (3 + 30 * 0.5 * 0.6), 1);
  expect(y - places[1]).toBeGreaterThan(0.3 * 15 - 0.1);
  expect(places[2] - z).toBeCloseTo(0.3 * 30 * 0.5 * -0.8, 1);
  for (let i = 0; i < 700; i++) mouvement.avance(0.1, vent, 1);
  for (let i = 0; i < places.length; i += 3) {
    expect(Math.max(Math.abs(places[i]), Math.abs(places[i + 2]))).toBeLessThanOrEqual(SNOW_BOX);
    expect(places[i + 1]).toBeGreaterThanOrEqual(-40);
    expect(places[i + 1]).toBeLessThanOrEqual(170);
  }
});

test('flakes stay in the air when the camera passes', () => {
  const { places, mouvement } = neige();
  // Just long enough to have the places worked out, too short for a visible fall. A step of 0
  // would not do, since it moves nothing.
  mouvement.avance(1e-6, vent, 0);
  const [x, y, z] = places.slice(3);
  mouvement.laisse({ x: 4, y: -3, z: 2 });
  mouvement.avance(1e-6, vent, 0);
  expect(places[3]).toBeCloseTo(x - 4, 2);
  expect(places[4]).toBeCloseTo(y + 3, 2);
  expect(places[5]).toBeCloseTo(z - 2, 2);
  // Down the whole mountain they are still all around.
  for (let i = 0; i < 1500; i++) mouvement.laisse({ x: 0, y: -1, z: 0 });
  // The camera has sunk 1500 m, over seven times the 210 m between the lowest and highest place
  // allowed.
  mouvement.avance(1e-6, vent, 0);
  const hauteurs = places.filter((_, i) => i % 3 === 1);
  expect(Math.min(...hauteurs)).toBeGreaterThanOrEqual(-40);
  expect(Math.max(...hauteurs)).toBeLessThanOrEqual(170);
});

test('time starts anew without a jump', () => {
  const { places, mouvement } = neige();
  let avant = places.slice();
  let pas = 0;
  // The copy is taken before each step, so the last one spans the restart. The limit of 6000
  // steps, 600 s, ends the loop if no restart comes.
  while (mouvement.etat().recalages === 0 && pas++ < 6000) {
    avant = places.slice();
    mouvement.avance(0.1, vent, 0);
  }
  expect(mouvement.etat().temps).toBe(0);
  // In 0.1 s a flake falls 4.8 m at most; those that reached the bottom started again on top.
  const sautes = avant.filter((y, i) => i % 3 === 1 && Math.abs(y - places[i]) > 4.9);
  // Falling 4.8 m out of a height of 210 m, about 2.3 % of evenly spread flakes pass the bottom in
  // one step.
  expect(sautes.length).toBeLessThan(SNOWN * 0.03);
});

test.each([0, -1, Number.NaN, Infinity])('a step of %s moves nothing', (dt) => {
  const { places, mouvement } = neige();
  const avant = places.slice();
  mouvement.avance(dt, vent, 1);
  expect(places).toEqual(avant);
});

test('showers never stop and never bring the whole snow down', () => {
  const parts = Array.from({ length: 600 }, (_, t) => averse(t, 0));
  // Both ends are bounded from two sides: a constant share would stay within the range but fail to
  // come near its ends.
  expect(Math.min(...parts)).toBeGreaterThanOrEqual(0.35);
  expect(Math.min(...parts)).toBeLessThan(0.45);
  expect(Math.max(...parts)).toBeGreaterThan(0.85);
  expect(Math.max(...parts)).toBeLessThanOrEqual(0.935);
});

test('a camera that is put elsewhere has not moved', () => {
  const dt = 1 / 60;
  // The order of these calls matters, as each is measured from the place before. The first has
  // none, so its distance is NaN and counts as no move; then 0.5 m in 1/60 s is 30 m/s; the last
  // leap is far beyond the 5 m that one image allows.
  expect(cameraMesure(new Vector3(1, 2, 3), dt).vitesse.length()).toBe(0);
  expect(cameraMesure(new Vector3(1, 2, 3.5), dt).vitesse.z).toBeCloseTo(30);
  expect(cameraMesure(new Vector3(900, 0, 0), dt).trajet.length()).toBe(0);
});
