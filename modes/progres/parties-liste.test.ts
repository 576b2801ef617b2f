/*
 * Checks how names of saved games are cleaned, numbered and changed, and how a save's date is
 * written. The helpers work on plain lists, so no store or page is set up; those that rename
 * change the game objects in place.
 */
import { expect, test } from 'vitest';
import { dateCourte, nommeParties, nomParDefaut, nomPropre, renommePartie } from './parties-liste';

test.each([
  ['  Ma   belle\u00a0 partie ', 'Ma belle partie'],
  ['\u0000\u0007\n\u007f ', ''],
  ['abcdefghijklmnopqrstuvw xyz', 'abcdefghijklmnopqrstuvw'],
  ['<b>gras</b>', '<b>gras</b>'],
  [undefined, ''],
])('%j is stored as %j', (brut, propre) => {
  expect(nomPropre(brut)).toBe(propre);
});

test('a number is never given twice', () => {
  const noms = ['Partie 2', 'Partie 7', 'Partie 9b', 'partie 12'];
  // Just "Partie" with digits up to the end counts: 9b has a suffix and 12 a small p, so 7 is
  // highest and 8 comes next.
  expect(nomParDefaut(noms.map((nom, id) => ({ id, nom })))).toBe('Partie 8');
  expect(nomParDefaut([])).toBe('Partie 1');
});

test('unnamed games are numbered from the oldest on', () => {
  const parties = [{ id: 30 }, { id: 10 }, { id: 20, nom: ' Nuit  bleue ' }];
  expect(nommeParties(parties)).toBe(true);
  expect(parties).toEqual([
    { id: 30, nom: 'Partie 2' },
    { id: 10, nom: 'Partie 1' },
    { id: 20, nom: 'Nuit bleue' },
  ]);
  expect(nommeParties(parties)).toBe(false);
});

test('an empty, unchanged or lost name changes nothing', () => {
  const parties = [{ id: 1, nom: 'Partie 1' }];
  expect(renommePartie(parties, 1, '   ')).toBe(false);
  expect(renommePartie(parties, 1, ' Partie  1')).toBe(false);
  expect(renommePartie(parties, 2, 'Autre')).toBe(false);
  expect(renommePartie(parties, 1, 'Autre')).toBe(true);
  expect(parties).toEqual([{ id: 1, nom: 'Autre' }]);
});

test('a row shows a date, whatever moment the store holds', () => {
  expect(dateCourte(new Date(2026, 7, 3, 14, 5).getTime())).toBe('03/08 14:05');
  // None of these makes a valid Date, so dateCourte falls back on the current time and only the
  // pattern can be tested.
  for (const ts of [undefined, Number.NaN, 1e300]) {
    expect(dateCourte(ts)).toMatch(/^\d\d\/\d\d \d\d:\d\d$/);
  }
});
