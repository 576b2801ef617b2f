/*
 * Checks how times are written and how a game's table of records is built. One table of cases runs
 * the formatters on seconds or milliseconds, mostly near the minute; the last test follows records
 * and medal references into `statistiquesPartie`.
 */
import { expect, test } from 'vitest';
import { medRegle } from './medailles';
import {
  chronoHUD,
  formatDuree,
  formatEcart,
  formatTemps,
  statistiquesPartie,
} from './statistiques';

// Each text is rounded first: no clock may ever show 60 seconds.
test.each([
  [chronoHUD, 45.2, '0:45,2'],
  [chronoHUD, 42, '0:42,0'],
  [chronoHUD, 42.017, '0:42,1'],
  [chronoHUD, 59.97, '1:00,0'],
  [chronoHUD, -1, '0:00,0'],
  [formatTemps, 44_000, '44,00 s'],
  [formatTemps, 59_996, '1:00,0'],
  [formatTemps, 119_960, '2:00,0'],
  [formatTemps, 0, '—'],
  [formatDuree, 45.2, '45,2 s'],
  [formatDuree, 42.017, '42,1 s'],
  [formatDuree, 59.97, '1 min 00 s'],
  [formatDuree, 119.6, '2 min 00 s'],
  [formatEcart, -1250, '1,25'],
  [formatEcart, 9996, '10,0'],
  [formatEcart, 12_340, '12,3'],
])('%o of %d reads %s', (ecrit, valeur, texte) => {
  // 42.017 s is 420.17 tenths, raised to 421: "0:42,1".
  expect(ecrit(valeur)).toBe(texte);
});

test('each event has its own medal times; one without a reference has none', () => {
  // The references must be set first, since `statistiquesPartie` looks them up while it builds the
  // table. `d1` is the second descent: slopes count from 0.
  medRegle({ ref: { d1: 54_000, 'c:Le pumptrack': 20_000 } });
  const stats = statistiquesPartie({
    downhills: [{ nom: 'a' }, { nom: 'b', record: 54_000 }],
    courses: [{ nom: 'Le pumptrack', record: -1 }, { nom: 'Ailleurs' }],
    scoreRecord: 4200.7,
  });
  expect(stats.downhills[1]).toMatchObject({ record: 54_000, seuils: { or: 54_000 } });
  // A negative record counts as none.
  expect(stats.courses[0]).toMatchObject({ record: 0, seuils: { bronze: 28_000 } });
  expect(stats.courses[1].seuils).toBeNull();
  expect(stats.figures.record).toBe(4200);
});
