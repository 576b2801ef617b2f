/*
 * Checks the painted mask: what its colours sow and clear, and how a dab alters them. The mask is
 * module state that the first test creates and the others reuse, so they depend on its order and
 * on the zeroing at the end.
 */
import { expect, test } from 'vitest';
import {
  FOR_ABATTU,
  FOR_N,
  foretCanaux,
  foretCoupe,
  foretPinceau,
  foretPlacements,
} from './foret-peinte';

test('red plants, green clears and wins, the same trees every time', () => {
  expect([foretCoupe(0.5, 0.5), foretPlacements(4, 7, 4242)]).toEqual([false, []]);
  // A first dab makes the mask.
  foretPinceau(0.5, 0.5, 0.001, 'add', 0);
  const { add, cut } = foretCanaux()!;
  // A full red pixel grows a tree with a chance of about 0.49; with this seed only the third does.
  add.fill(255, 0, 3);
  const [arbre, ...reste] = foretPlacements(4, 7, 4242);
  expect(reste).toEqual([]);
  expect(arbre.u).toBeCloseTo((2 + 0.718056441) / FOR_N, 9);
  expect(arbre.h).toBeCloseTo(4.035, 3);
  expect(arbre.rotY).toBeCloseTo(1.816, 3);

  cut.fill(129, 0, 2);
  // Clearing needs more than 128, so this pixel stays wooded.
  cut[2] = 128;
  expect([foretCoupe(0, 0), foretCoupe(-3, -3), foretCoupe(2.5 / FOR_N, 0)]).toEqual([
    true,
    true,
    false,
  ]);
  add.fill(255);
  cut.fill(255, FOR_N * 512);
  const bois = foretPlacements(4, 7, 4242);
  expect(bois.every((p) => p.v < 0.5)).toBe(true);
  // 204 trees a hectare on half the map.
  expect(bois.length / 1250).toBeCloseTo(204, -1);
  add.fill(0);
  cut.fill(0);
});

test('a clearing that is younger than its wood moves no other tree', () => {
  const { add, cut } = foretCanaux()!;
  add.fill(255);
  const bois = foretPlacements(4, 7, 4242);
  // Exactly 200 still sows. Skipping these pixels would use up fewer random numbers and shift
  // every later tree.
  cut.fill(FOR_ABATTU, 0, FOR_N * 9);
  expect(foretPlacements(4, 7, 4242)).toEqual(bois);
  // Whoever stands the trees fells those.
  expect([foretCoupe(0.5, 0), foretCoupe(0.5, 0, FOR_ABATTU)]).toEqual([true, false]);
  add.fill(0);
  cut.fill(0);
});

test('a dab changes whole steps only, rubs out the other colour, and stays on the map', () => {
  const { add, cut } = foretCanaux()!;
  const k = 100 * FOR_N + 100;
  const centre = 100.5 / FOR_N;
  add[k] = cut[k] = 10;
  // At the centre the dose is the full force. Bytes drop fractions: 10.7 stays 10, while 9.3
  // becomes 9.
  foretPinceau(centre, centre, 3 / FOR_N, 'cut', 0.7);
  expect([add[k], cut[k]]).toEqual([9, 10]);
  foretPinceau(centre, centre, 3 / FOR_N, 'cut', 20);
  expect([add[k], cut[k]]).toEqual([0, 30]);
  expect(foretPinceau(0, 1, 3 / FOR_N, 'add', 20)).toEqual({
    i0: 0,
    j0: FOR_N - 3,
    i1: 3,
    j1: FOR_N - 1,
  });
});
