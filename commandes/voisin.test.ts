/*
 * Checks arrow moves on a layout with two columns and a bottom row whose buttons straddle them. A
 * move costs the gap ahead plus ten times the gap aside, and wrapping round costs far more than
 * any step forward.
 */
import { expect, test } from 'vitest';
import { choixVoisin, type Place } from './voisin';

const place = (left: number, top: number, largeur = 270): Place => ({
  left,
  right: left + largeur,
  top,
  bottom: top + 36,
});

/** Five races, four slopes beside them, two buttons under the middle. */
const CHOIX: Record<string, Place> = {
  c0: place(0, 0),
  c1: place(0, 43),
  c2: place(0, 86),
  c3: place(0, 129),
  c4: place(0, 172),
  s0: place(284, 0),
  s1: place(284, 43),
  s2: place(284, 86),
  s3: place(284, 129),
  sommet: place(50, 222, 220),
  refaire: place(282, 222, 225),
};
const noms = Object.keys(CHOIX);

// From c4 to the right, s3 costs 14 + 10 * 7 = 84 and refaire 12 + 10 * 14 = 152, so s3 wins
// though it is farther across.
test.each([
  ['c1', 'right', 's1'],
  ['s2', 'left', 'c2'],
  ['c4', 'right', 's3'],
  ['c4', 'down', 'sommet'],
  ['s3', 'down', 'refaire'],
  ['refaire', 'up', 's3'],
  ['sommet', 'right', 'refaire'],
  ['refaire', 'right', 'sommet'],
  ['sommet', 'down', 'c0'],
  ['s0', 'up', 'refaire'],
])('from %s %s to %s', (de, fleche, vers) => {
  const [dx, dy] = { left: [-1, 0], right: [1, 0], up: [0, -1], down: [0, 1] }[fleche]!;
  expect(noms[choixVoisin(Object.values(CHOIX), noms.indexOf(de), dx, dy)]).toBe(vers);
});

test('a choice alone in its row stays', () => {
  expect(choixVoisin([place(0, 0, 500), place(0, 50)], 0, 1, 0)).toBe(0);
});
