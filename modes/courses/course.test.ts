/*
 * Pins three pure functions on plain numbers: when a move crosses a gate, how a time reads, and
 * what survives of a badly edited race file.
 */
import { expect, test } from 'vitest';
import { coursesLues, formateTemps, franchie } from './course';

// A gate 7 m wide at x = 10, z = 0, crossed towards +z.
const porte = { x: 10, z: 0, dx: 0, dz: 1, largeur: 7 };

// The line belongs to the step that reaches it, so two steps meeting on it cross once. Half of 7 m
// is 3.5: x = 13.5 passes, 13.6 fails. The slanting move meets the line halfway, at x = 14, 4 m
// from the middle.
test.each([
  ['through the middle', [10, -1], [10, 1], true],
  ['25 m in one step', [10, -12], [10, 13], true],
  ['ending exactly on the line', [10, -1], [10, 0], true],
  ['leaving from the line', [10, 0], [10, 1], false],
  ['backwards', [10, 1], [10, -1], false],
  ['near, without reaching it', [10, -2], [10, -0.01], false],
  ['along its edge', [13.5, -1], [13.5, 1], true],
  ['just beside it', [13.6, -1], [13.6, 1], false],
  ['slanting, outside on the line', [10, -1], [18, 1], false],
])('gate: %s', (_nom, [ax, az], [bx, bz], attendu) => {
  expect(franchie(porte, ax, az, bx, bz)).toBe(attendu);
});

// Rounding to hundredths comes before the choice of form: 59 996 ms is 6000 hundredths, so it
// reads as a minute, not as 60,00 s.
test.each([
  [9050, '9,05 s'],
  [59_990, '59,99 s'],
  [59_996, '1 min 00,00 s'],
  [65_300, '1 min 05,30 s'],
  [119_997, '2 min 00,00 s'],
  [600_000, '10 min 00,00 s'],
])('a race of %i ms reads %s', (ms, texte) => {
  expect(formateTemps(ms)).toBe(texte);
});

test('slips in the race file cost at most the race that they are in', () => {
  const bonne = { depart: [0, 0], dirD: [0, 1], arrivee: [0, 900], dirA: [0, 1] };
  const lues = [{ ...bonne, nom: 2048, largeur: 'large' }, null, { ...bonne, depart: ['a', 0] }];
  expect(coursesLues(lues)).toEqual([{ ...bonne, nom: '2048' }]);
  expect(coursesLues({ nom: 'Le CAC' })).toEqual([]);

  // Its lines are painted metre by metre.
  const voie = [
    [0, 0],
    [0, 900],
  ];
  const sauvage = {
    ...bonne,
    chemins: [
      voie,
      [
        [0, 0],
        [0, 9e12],
      ],
    ],
    points: [[1e300, 0]],
    largeur: 1e9,
  };
  // `toEqual` takes a key holding undefined as absent, which is how a refused width or `points`
  // shows.
  expect(coursesLues([sauvage, { ...bonne, arrivee: [0, 9e12] }])).toEqual([
    { ...bonne, chemins: [voie] },
  ]);
});
