/*
 * Checks that reperesLus makes at most one waypoint, with finite numbers, of whatever the store
 * returns.
 */
import { expect, test, vi } from 'vitest';

// Hoisted above the import, because carte-etat reads the store while it loads.
vi.hoisted(() => vi.stubGlobal('localStorage', { getItem: () => null }));

import { reperesLus } from './carte-etat';

test.each([
  ['nothing', undefined, []],
  ['a text', 'ici', []],
  [
    'two points',
    [
      { u: 0.1, v: 0.2 },
      { u: 0.3, v: 0.4 },
    ],
    [{ u: 0.3, v: 0.4 }],
  ],
  ['no number', [{ u: 0.1, v: 0.2 }, { u: 'est', v: 0.4 }, null], [{ u: 0.1, v: 0.2 }]],
])('stored waypoint: %s', (_nom, lu, attendu) => {
  expect(reperesLus(lu)).toEqual(attendu);
});
