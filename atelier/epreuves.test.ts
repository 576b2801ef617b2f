// Whoever rides well earns gold, and nobody else, on the mountain as it stands now.
import '../tests/outils/sans-page';

import { beforeAll, expect, test } from 'vitest';
import { keys } from '../commandes/touches';
import { medaille, medRef } from '../modes/progres/medailles';
import { manche } from '../tests/outils/bon-lugeur';
import { chargeDecor } from '../tests/outils/decor';
import { lisEpreuves } from '../tests/outils/epreuves';
import { descend } from '../tests/outils/pilote';
import { chargeMontagne } from './montagne';

beforeAll(async () => {
  await chargeMontagne();
  await chargeDecor({ avalanches: true });
});

/**
 * Read while the tests are being collected, before `beforeAll` runs, because `test.each` needs its
 * rows by then. The name comes first to fill the %s of the titles.
 */
const EPREUVES = lisEpreuves().map((e) => [e.nom, e] as const);

test.each(EPREUVES)('gold can be reached, through all gates: %s', (nom, epreuve) => {
  const or = medRef(epreuve.cle) / 1000;
  // Without this check a reference of 0 would look like a run that is too slow.
  expect(or, `${nom} has no gold time in modes/progres/medailles.ts`).toBeGreaterThan(0);
  const reussit = (graine: number): boolean => {
    const { temps, ratees } = manche(epreuve, graine);
    return temps <= or && ratees === 0;
  };
  // Seeds 1 to 12 are tried in turn and `some` stops at the first gold, so one clean run is
  // enough.
  expect(Array.from({ length: 12 }, (_, i) => i + 1).some(reussit)).toBe(true);
});

test.each(EPREUVES)('whoever only steers earns no gold: %s', (_nom, epreuve) => {
  const { cle, chemin: points, anneau } = epreuve;
  for (const penche of [false, true]) {
    keys.ArrowUp = penche;
    const { temps } = descend({ points, anneau }, 'glisseur');
    // Run times are in seconds and medals in milliseconds, hence the factor.
    expect(medaille(1000 * temps, medRef(cle)), `leaning forward: ${penche}`).not.toBe('or');
  }
  keys.ArrowUp = false;
});
