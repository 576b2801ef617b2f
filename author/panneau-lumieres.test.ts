// What an author has found comes back at his next start.
import { Color } from 'three';
import { beforeEach, expect, test, vi } from 'vitest';

// The store reads as empty and swallows writes, so what a test sets lives in `prefs` alone.
vi.stubGlobal('localStorage', { getItem: () => null, setItem: () => {}, removeItem: () => {} });

import { prefSet, prefs } from '../commun/preferences';
import { buildSnowSpray, gerbe3 } from '../effects/gerbe/gerbe-jeu';
import { G3 } from '../effects/gerbe/gerbe-reglages';
import { reglages as brume, bvU } from '../render/ciel/brume-vallee';
import { borne } from './dev-panneau-rapide';
import { CONTROLES, lumieresRestaure } from './panneau-lumieres';

/**
 * Titles are plain strings in the same table and are passed over; an unknown id fails with its
 * name.
 */
const controle = (id: string) => {
  const c = CONTROLES.find((c) => typeof c !== 'string' && c.id === id);
  if (!c || typeof c === 'string') throw new Error(id);
  return c as { lis(): unknown; regle(v: unknown): void };
};

beforeEach(() => {
  // Emptied key by key, because the modules share this very object.
  for (const cle of Object.keys(prefs)) delete prefs[cle];
});

test('a switch finds the strength that was stored beside it', () => {
  prefSet('lpBrumeVal', false);
  prefSet('lpBvMax', 40);
  // The stored 40 percent becomes 0.4 although the switch is off, and the shader's value stays 0
  // until the switch turns on.
  lumieresRestaure();
  expect(brume.BV_MAX).toBe(0.4);
  expect(bvU.max.value).toBe(0);
  controle('lpBrumeVal').regle(true);
  expect(bvU.max.value).toBe(0.4);
});

test('the smallest clod is never larger than the largest', () => {
  // 30 cm lies above the largest clod, which is pushed up to 0.3.
  controle('lpMotTMin').regle(30);
  expect([G3.MB_TMIN, G3.MB_TMAX]).toEqual([0.3, 0.3]);
  prefSet('lpMotTMin', 30);
  prefSet('lpMotTMax', 20);
  // Both are sliders and keep the order of the table: the smallest sets 0.3, then the largest sets
  // 0.2 and pulls it down.
  lumieresRestaure();
  expect([G3.MB_TMIN, G3.MB_TMAX]).toEqual([0.2, 0.2]);
});

test('the spray covers as much as its slider says, from the start on', () => {
  const { regle, lis } = controle('lpG3Op');
  prefSet('lpG3Op', 40);
  lumieresRestaure();
  // Built after the restoring, so the spray must pick up the opacity from the settings; the later
  // `regle` reaches the living one.
  buildSnowSpray({ habille: () => {}, neigeVue: () => new Color() });
  expect([gerbe3()!.op, lis()]).toEqual([0.4, 40]);
  regle(22);
  expect(gerbe3()!.op).toBe(0.22);
});

test('what isn’t stored, and what has lost its feature, stays as it is', () => {
  // A copy, since the controls write into `G3` itself.
  const avant = { ...G3 };
  // The counter isn't a kept setting, so its stored value is ignored; the far sled has a setter
  // that does nothing.
  prefSet('lpFpsHud', false);
  prefSet('lpFarSled', true);
  lumieresRestaure();
  expect(controle('lpFpsHud').lis()).toBe(true);
  expect(controle('lpFarSled').lis()).toBe(false);
  expect(G3).toEqual(avant);
});

test.each([
  [2, 1],
  [0.5, 0.5],
  [Number.NaN, 0.4],
])('a quick setting from 0.4 to 1 that gets %s takes %s', (v, pris) => {
  // NaN falls back to the lower bound.
  expect(borne({ min: 0.4, max: 1 }, v)).toBe(pris);
});
