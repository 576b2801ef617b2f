// The rules by which the camera stays behind the rider, above the snow and at rest.
import { expect, test } from 'vitest';
import {
  degagementCamera,
  hauteurPourVoir,
  liftSansTraversee,
  lisseHauteurCamera,
  raccourcitBrasRelief,
} from './camera-degagement';
import { capCameraVirage, pasCamera } from './camera-virage';

test.each([
  ['first image', 5000, 0, false, 0.05],
  ['60 Hz', 5016, 5000, false, 0.016],
  ['after a long gap', 9000, 5000, false, 0.05],
  ['paused', 5016, 5000, true, 0],
])('camera step: %s', (_nom, maintenant, avant, pause, pas) => {
  expect(pasCamera(maintenant, avant, pause)).toBeCloseTo(pas, 6);
});

test('the heading follows the same curve at 60 and 144 images a second', () => {
  const apres = (images: number) => {
    let cap = 0;
    for (let i = 0; i < images; i++) cap = capCameraVirage(cap, 0.3, 0.12, 1.92, 1 / images, true);
    return cap;
  };
  expect(apres(60)).toBeCloseTo(apres(144), 6);
  expect(apres(60)).toBeGreaterThan(0.29);
});

test('the heading takes the shorter arc and no more than a full-lock turn', () => {
  const cap = capCameraVirage(0.1, 2 * Math.PI - 0.1, 0.12, 1.92, 1 / 60, true);
  expect(cap).toBeLessThan(0.1);
  expect(capCameraVirage(0, 3, 1, 1.92, 1 / 60, true)).toBeCloseTo(0.032, 6);
});

test('the followed ground glides over small breaks and jumps with a teleport', () => {
  expect(lisseHauteurCamera(10, 10.1, 1 / 60, 0.18, 6, 10)).toBeCloseTo(10.0088, 3);
  expect(lisseHauteurCamera(10, 400, 1 / 60, 0.18, 6, 10)).toBe(400);
  // Far behind its target on a steep slope, but the ground itself moved smoothly.
  expect(lisseHauteurCamera(20, 10, 1 / 60, 0.18, 6, 10.3)).toBeGreaterThan(19);
});

const murA4m = (x: number) => (x > 4 ? 50 : 0);

test('a rock behind the rider shortens the arm and leaves the height', () => {
  const oeil = { x: 12, y: 6, z: 0 };
  const part = raccourcitBrasRelief(oeil, { x: 0, y: 1, z: 0 }, murA4m);
  expect(oeil.x).toBeGreaterThan(3.4);
  expect(oeil.x).toBeLessThan(4);
  expect(oeil.y).toBe(6);
  expect(part).toBeCloseTo(oeil.x / 12, 6);
});

test('a ceiling over the rider never moves the camera', () => {
  const oeil = { x: 12, y: 6, z: 0 };
  expect(raccourcitBrasRelief(oeil, { x: 0, y: 1, z: 0 }, () => 8)).toBe(1);
  expect(oeil.x).toBe(12);
});

test('a crest between camera and rider asks for the height that clears it', () => {
  const crete = (x: number) => Math.max(0, 3 - Math.abs(x - 6) * 3);
  const oeil = { x: 12, y: 2, z: 0 };
  const cible = { x: 0, y: 1, z: 0 };
  const y = hauteurPourVoir(oeil, cible, 8, crete, 0.2);
  for (let t = 0.01; t <= 1; t += 0.01) {
    expect(1 + (y - 1) * t).toBeGreaterThan(crete(12 * t) + 0.12);
  }
  expect(degagementCamera(oeil, cible, 3, 8, crete, 1.2).minY).toBe(y);
});

test('nothing around asks for nothing, but the eye never sinks into the ground', () => {
  const vide = () => Number.NEGATIVE_INFINITY;
  const oeil = { x: 12, y: 2, z: 0 };
  expect(degagementCamera(oeil, { x: 0, y: 1, z: 0 }, 3, 8, vide).minY).toBe(
    Number.NEGATIVE_INFINITY,
  );
  expect(liftSansTraversee(0, 2, 3, 0.35)).toBeCloseTo(1.35, 9);
  expect(liftSansTraversee(0, 2, Number.NEGATIVE_INFINITY, 0.35)).toBe(0);
});
