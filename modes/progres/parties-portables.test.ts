/*
 * Exercises the undoing of deletions over a list in memory, with a clock that moves only when a
 * test sets `etat.t`.
 */
import { expect, test } from 'vitest';
import { creeAnnulationParties, DELAI_ANNULATION_MS } from './parties-portables';

function liste(...ids: number[]) {
  const etat = { parties: ids.map((id) => ({ id, ts: id })), plein: false, t: 0 };
  const annulation = creeAnnulationParties({
    // A copy, as a real store gives: efface splices what it has read before ecrit may refuse it.
    lit: () => structuredClone(etat.parties),
    ecrit(parties) {
      if (!etat.plein) etat.parties = parties;
      return !etat.plein;
    },
    horloge: () => etat.t,
  });
  return { etat, annulation, ids: () => etat.parties.map((p) => p.id) };
}

test('deleted games come back where they stood, the last first', () => {
  const { annulation, ids } = liste(1, 2, 3);
  annulation.efface(1);
  // Game 3 now stands at index 1 of [2, 3], so undoing must run backwards for the recorded places
  // to fit.
  annulation.efface(3);
  expect(ids()).toEqual([2]);
  expect(annulation.annule()).toBe(3);
  expect(ids()).toEqual([2, 3]);
  expect(annulation.annule()).toBe(1);
  expect(ids()).toEqual([1, 2, 3]);
  expect(annulation.annule()).toBeUndefined();
});

test('after ten seconds a deletion is final', () => {
  const { annulation, etat } = liste(1, 2);
  annulation.efface(1);
  // A deletion lives while its end is later than now; at exactly the delay it is over.
  etat.t = DELAI_ANNULATION_MS;
  expect(annulation.disponible()).toBe(false);
  expect(annulation.annule()).toBeUndefined();
});

test('a full store deletes nothing; a full list takes nothing back, yet', () => {
  const { annulation, etat, ids } = liste(1, 2, 3, 4, 5, 6, 7, 8);
  etat.plein = true;
  expect(annulation.efface(1)).toBe(false);
  expect(annulation.disponible()).toBe(false);
  etat.plein = false;
  annulation.efface(1);
  etat.parties.push({ id: 9, ts: 9 });
  expect(() => annulation.annule()).toThrow('La partie ne peut plus être restaurée ici');
  // The refused undo left its entry on the pile, so the same call works once there is room.
  etat.parties.pop();
  expect(annulation.annule()).toBe(1);
  expect(ids()).toHaveLength(8);
});
