// The rules by which the camera stays behind the rider, above the snow and at rest.
import { expect, test } from 'vitest';
import {
  correctionAnticipation,
  distanceAnticipation,
  suitAnticipation,
} from './camera-anticipation';
import {
  degagementCamera,
  hauteurPourVoir,
  liftSansTraversee,
  lisseHauteurCamera,
  raccourcitBrasRelief,
} from './camera-degagement';
import { baisseVisee, pointDeReception } from './camera-reception';
import { serrage } from './camera-respiration';
import { capCameraVirage, pasCamera } from './camera-virage';

const RAD = Math.PI / 180;
const CHAMP = 46 * RAD;

// A previous time of 0 is replaced by the current one, so the difference is 0 and falls back to
// 0.05, as the 4 s gap does. The pause is tested before either and gives 0.
test.each([
  ['first image', 5000, 0, false, 0.05],
  ['60 Hz', 5016, 5000, false, 0.016],
  ['after a long gap', 9000, 5000, false, 0.05],
  ['paused', 5016, 5000, true, 0],
])('camera step: %s', (_nom, maintenant, avant, pause, pas) => {
  expect(pasCamera(maintenant, avant, pause)).toBeCloseTo(pas, 6);
});

// Each step multiplies the remaining gap by 0.88 ** (39 * t), so one second leaves 0.88 ** 39,
// about 0.007 of it, at either rate: the heading ends near 0.298. The largest step at 60 images,
// about 0.024, stays under the cap of 1.92 / 60 = 0.032.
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
  // The raw gap of about 6.08 rounds to one whole turn and becomes -0.2, so the heading falls to
  // about 0.084.
  const cap = capCameraVirage(0.1, 2 * Math.PI - 0.1, 0.12, 1.92, 1 / 60, true);
  expect(cap).toBeLessThan(0.1);
  expect(capCameraVirage(0, 3, 1, 1.92, 1 / 60, true)).toBeCloseTo(0.032, 6);
});

// The last argument tells the two big gaps apart: from 10 to 400 the ground itself leapt, while
// from 10.3 to 10 it barely moved and the followed height may lag.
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
  // The target stands at x = 0, so the share of the arm that is kept equals the new x over the old
  // 12. `oeil` is changed in place.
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
  // The crest peaks at 3 halfway along the arm, where the line from an eye at height 2 passes at
  // 1.5. Clearing it by 0.12 there takes an eye above 1 + 2 * 2.12 = 5.24, still under the 8
  // passed in.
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
  // Ground at 3 plus a margin of 0.35, less the eye's height of 2, gives 1.35.
  expect(liftSansTraversee(0, 2, 3, 0.35)).toBeCloseTo(1.35, 9);
  expect(liftSansTraversee(0, 2, Number.NEGATIVE_INFINITY, 0.35)).toBe(0);
});

test.each([
  [45, 0],
  [60, 0.67],
  [80, 5.5],
  [115, 18],
  [200, 18],
])('at %i km/h the camera reads the snow %f m ahead', (kmh, metres) => {
  expect(distanceAnticipation(kmh)).toBeCloseTo(metres, 1);
});

test('it tilts toward that snow by a few degrees at most, and keeps the rider in the picture', () => {
  const tilt = (relief: number, lugeur: number) =>
    correctionAnticipation(-20 * RAD, relief * RAD, lugeur * RAD, CHAMP, 1) / RAD;
  expect(tilt(-25, -29)).toBeCloseTo(-1.1, 6);
  // The limits are not symmetrical: 40° below the axis gives 3.2° down, 30° above it gives 1.4°
  // up.
  expect(tilt(-60, -29)).toBeCloseTo(-3.2, 6);
  expect(tilt(10, -29)).toBeCloseTo(1.4, 6);
  // The rider is already at the lower limit: no tilt up.
  expect(tilt(10, -20 - 0.36 * 46)).toBeCloseTo(0, 6);
  expect(suitAnticipation(0.1, 0.3, 0)).toBe(0.1);
});

test('a flight lands where its parabola meets the snow', () => {
  const vol = { x: 0, y: 10, z: 0, vx: 0, vy: 5, vz: 30, g: 36.79 };
  // Positive root of 10 + 5t - 36.79t² / 2 = 0, about 0.886 s, which puts the landing near z =
  // 26.6.
  const t = (5 + Math.sqrt(25 + 2 * 36.79 * 10)) / 36.79;
  const plat = pointDeReception({ ...vol, sol: () => 0 });
  expect(plat.t).toBeCloseTo(t, 2);
  expect(plat.z).toBeCloseTo(30 * t, 0);
  const abime = pointDeReception({ ...vol, sol: () => -500 });
  expect(abime).toMatchObject({ t: 1.6, y: -500, touche: false });
  expect(pointDeReception({ ...vol, sol: () => 12 })).toMatchObject({ t: 0, y: 12, touche: true });
});

// The axis points at -20°. A landing at -38.8° lies 18.8° under it, and 5° down leaves 13.8°, or
// 0.3 of the field. In the last row the landing would need 26.2°, but the rider, already 10° above
// the axis, may only reach 16.56°, or 0.36 of the field.
test.each([
  ['the landing is in the picture', -30, -29, 0],
  ['it lies 5° too low', -38.8, -29, 5],
  ['the rider would leave at the top', -60, -10, 6.56],
])('the camera looks down as far as it must: %s', (_nom, reception, lugeur, baisse) => {
  expect(baisseVisee(-20 * RAD, CHAMP, reception * RAD, lugeur * RAD) / RAD).toBeCloseTo(baisse, 5);
});

// The more closed of the two values counts, from 0.5 up and doubled: 0.7 gives 0.4, whichever side
// it is on.
test('only what is more closed than half of the mountain tightens the picture', () => {
  expect(serrage(0.5, 0.3)).toBe(0);
  expect(serrage(0.7, 0.3)).toBeCloseTo(0.4, 6);
  expect(serrage(0.2, 0.8)).toBeCloseTo(0.6, 6);
  expect(serrage(1, 1)).toBe(1);
});
