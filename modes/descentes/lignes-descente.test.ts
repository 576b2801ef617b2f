/*
 * Rides made-up metres through `descNote` and reads back what `descRange` and `descRepart` leave
 * in a Map behind `localStorage`. The line under way lives in the module and outlasts a test. The
 * last test changes the shared host name for good, so it has to stay last.
 */
import { beforeEach, expect, test, vi } from 'vitest';

const stock = new Map<string, string>();
vi.stubGlobal('localStorage', {
  getItem: (cle: string) => stock.get(cle) ?? null,
  setItem: (cle: string, v: string) => stock.set(cle, v),
});
const adresse = { protocol: 'http:', hostname: 'localhost' };
vi.stubGlobal('location', adresse);

import { descLit, descNote, descRange, descRepart } from './lignes-descente';

/** Rides `metres` to the east. */
function glisse(metres: number): void {
  for (let m = 0; m <= metres; m++) descNote(0.5 + m / 5000, 0.5);
  expect(stock.size).toBe(0);
}

beforeEach(() => {
  // Closing may store what the test before rode, so the store is emptied afterwards.
  descRepart();
  stock.clear();
});

test('a line is stored in a pause and at its end, once', () => {
  vi.spyOn(Date, 'now').mockReturnValue(7);
  descRepart();
  glisse(5);
  descRange();
  expect(descLit()).toHaveLength(1);
  stock.clear();
  // Starts again at 0, 4 m from the last point, so 0, 4 and 8 follow the 0 and 4 already noted.
  glisse(9);
  descRange();
  expect(descLit()).toEqual([
    { debut: 7, quand: 7, pas: 3, pts: [0, 0, 0, 4, 0, 0, 0, 0, 0, 4, 0, 0, 8, 0, 0] },
  ]);
  vi.spyOn(Date, 'now').mockReturnValue(8);
  // No point is new since the last storing, so closing writes nothing and `quand` stays 7.
  descRepart();
  expect(descLit()).toMatchObject([{ quand: 7 }]);
  // Set down elsewhere and moved on at once: no line.
  descNote(0.6, 0.5);
  descRepart();
  expect(descLit()).toHaveLength(1);
});

test('a player’s page keeps none', () => {
  adresse.hostname = 'game.crivane.invalid';
  glisse(9);
  descRepart();
  expect(stock.size).toBe(0);
});
