import { beforeEach, expect, test, vi } from 'vitest';

const stock = new Map<string, string>();
vi.stubGlobal('localStorage', {
  getItem: (cle: string) => stock.get(cle) ?? null,
  setItem: (cle: string, v: string) => stock.set(cle, v),
});
const adresse = { protocol: 'http:', hostname: 'localhost' };
vi.stubGlobal('location', adresse);

import { _descLit, _descNote, _descRange, _descRepart } from './lignes-descente';

/** Rides `metres` to the east. */
function glisse(metres: number): void {
  for (let m = 0; m <= metres; m++) _descNote(0.5 + m / 5000, 0.5);
  expect(stock.size).toBe(0);
}

beforeEach(() => {
  _descRepart();
  stock.clear();
});

test('a line is stored in a pause and at its end, once', () => {
  vi.spyOn(Date, 'now').mockReturnValue(7);
  _descRepart();
  glisse(5);
  _descRange();
  expect(_descLit()).toHaveLength(1);
  stock.clear();
  glisse(9);
  _descRange();
  expect(_descLit()).toEqual([
    { debut: 7, quand: 7, pas: 3, pts: [0, 0, 0, 4, 0, 0, 0, 0, 0, 4, 0, 0, 8, 0, 0] },
  ]);
  vi.spyOn(Date, 'now').mockReturnValue(8);
  _descRepart();
  expect(_descLit()).toMatchObject([{ quand: 7 }]);
  // Set down elsewhere and moved on at once: no line.
  _descNote(0.6, 0.5);
  _descRepart();
  expect(_descLit()).toHaveLength(1);
});

test('a player’s page keeps none', () => {
  adresse.hostname = 'game.crivane.invalid';
  glisse(9);
  _descRepart();
  expect(stock.size).toBe(0);
});
