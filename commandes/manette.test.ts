/*
 * Follows a gamepad from raw axes to sled input: the response curve, the choice among connected
 * pads, the reading with its learned rest position, and the presses that menus use. `branche`
 * replaces what the browser reports, while `manette.ts` keeps its rest offsets between tests. The
 * exact steering values therefore need the reading test to run before the one that teaches an
 * offset.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { etatJeu } from '../etat/etat-jeu';
import { creeAppuis } from './appuis';
import { etatManette, padCalibrate, readPad } from './manette';
import { shapeAxis } from './manette-axe';
import { choisitManette } from './manette-choix';

const pad = (axes: number[], tenus: Record<number, number> = {}, index = 0) => ({
  index,
  connected: true,
  axes,
  buttons: Array.from({ length: 17 }, (_, i) => ({ pressed: i in tenus, value: tenus[i] ?? 0 })),
});

function branche(...pads: (ReturnType<typeof pad> | null)[]): void {
  vi.stubGlobal('navigator', { getGamepads: () => pads });
}

beforeEach(() => {
  // `padCalibrate` returns at once while this is true.
  etatJeu.infoOpen = false;
});

// At 0.3 the travel past the dead zone is 0.18 / 0.88 = 0.205, and 2 * 0.205² gives 0.084. 0.56 is
// the midpoint, where both halves of the curve meet at 0.5.
test.each([
  [0.12, 0],
  [0.3, 0.084],
  [0.56, 0.5],
  [0.9, 0.974],
  [1, 1],
  // Pushed fully, away from where it rests; and a driver that counts in steps.
  [1.25, 1],
  [32_767, 1],
])('a stick at %f answers %f, and the same the other way', (v, attendu) => {
  expect(shapeAxis(v)).toBeCloseTo(attendu, 3);
  expect(shapeAxis(-v)).toBeCloseTo(-attendu, 3);
});

const liste = (...tailles: ([axes: number, boutons: number] | null)[]) =>
  tailles.map(
    (t, index) =>
      t && { index, connected: true, axes: Array(t[0]).fill(0), buttons: Array(t[1]).fill(0) },
  );

// Small pads score axes * 100 + buttons, so 319 beats 230. A tie keeps the earlier pad, and a
// score of 0 does not beat the starting 0, which leaves null.
test.each([
  ['the first of two full pads', liste([4, 10], [6, 20]), 0],
  ['a full pad behind a small one', liste([2, 30], [4, 10]), 1],
  ['the one with more axes among small ones', liste([2, 30], [3, 19]), 1],
  ['the first of two equal ones', liste(null, [2, 17], [2, 17]), 1],
  ['never a device without controls', liste([0, 0]), undefined],
])('reads %s', (_nom, pads, index) => {
  expect(choisitManette(pads)?.index).toBe(index);
});

test('one reading drives the sled', () => {
  branche(null, pad([0.5, 1, -1, -1], { 5: 0.4 }, 1));
  expect(readPad()).toMatchObject({ brakeStick: 1, airX: -1, lean: 1, grindY: -1, tuck: 0.4 });
  // 0.5 is shaped to 0.373, then raised to the power 1.25.
  expect(readPad().steer).toBeCloseTo(0.291, 3);
  expect(etatManette.padActifIdx).toBe(1);
  branche(pad([1, -1, 0, 0], { 14: 1 }));
  // Full right on the stick and the cross pressed left cancel out; a stick pushed forward does not
  // brake.
  expect(readPad()).toMatchObject({ steer: 0, brakeStick: 0 });
  branche(pad([Number.NaN, Number.POSITIVE_INFINITY, Number.NaN, Number.NEGATIVE_INFINITY]));
  expect(Object.values(readPad()).every((v) => Math.abs(v) === 0)).toBe(true);
  branche();
  expect(Object.values(readPad()).every((v) => Math.abs(v) === 0)).toBe(true);
  expect(etatManette.padActifIdx).toBe(-1);
});

test('a stick that rests off centre is learned, one that scrolls a text is not', () => {
  const direction = () => {
    branche(pad([0.5, 0, 0, 0]));
    return readPad().steer;
  };
  const centre = direction();
  branche(pad([0.2, 0, 0, 0]));
  etatJeu.infoOpen = true;
  for (let i = 0; i < 400; i++) padCalibrate();
  expect(direction()).toBe(centre);
  etatJeu.infoOpen = false;
  branche(pad([0.2, 0, 0, 0]));
  // Each call closes 2% of the gap, so after 400 the offset is within 0.0001 of 0.2.
  for (let i = 0; i < 400; i++) padCalibrate();
  expect(readPad().steer).toBe(0);
  // Held through a question, not resting: afterwards the sled must not turn by itself.
  branche(pad([0.35, 0, 0, 0]));
  for (let i = 0; i < 400; i++) padCalibrate();
  branche(pad([0.2, 0, 0, 0]));
  // Had 0.35 been learned, 0.2 would read as -0.15, past the dead zone of 0.12, and steer left.
  expect(readPad().steer).toBe(0);
});

test('a press acts once, and a held button must be released first', () => {
  const appuis = creeAppuis();
  const lit = (axes: number[], tenus: Record<number, number> = {}) => {
    appuis.lit(pad(axes, tenus));
    return (['a', 'down', 'left'] as const).filter(appuis.presse);
  };
  expect(lit([0, 0.7], { 0: 1 })).toEqual(['a', 'down']);
  expect(lit([0, 0.7], { 0: 1 })).toEqual([]);
  // At 0.5 the stick is under the 0.6 threshold, so down is released; `a` is still held and stays
  // silent.
  expect(lit([-0.7, 0.5], { 0: 1 })).toEqual(['left']);
  appuis.retient();
  expect(lit([0, 0.7], { 0: 1 })).toEqual([]);
  // This reading with nothing held is what frees the inputs that `retient` marked as held.
  expect(lit([0, 0])).toEqual([]);
  expect(lit([0, 0.7], { 0: 1 })).toEqual(['a', 'down']);
});
