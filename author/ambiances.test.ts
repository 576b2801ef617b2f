/*
 * Runs the saved list of ambiences against a Map that takes the place of localStorage and is
 * emptied before each test. One test follows order, numbering and removal; the other starts from
 * texts that can't be read.
 */
import { beforeEach, expect, test, vi } from 'vitest';

const cases = new Map<string, string>();
vi.stubGlobal('localStorage', {
  getItem: (cle: string) => cases.get(cle) ?? null,
  setItem: (cle: string, v: string) => void cases.set(cle, v),
});
vi.spyOn(console, 'warn').mockImplementation(() => {});

import { ambianceGarde, ambianceRetire, ambiances } from './ambiances';

/**
 * The blank name is trimmed to nothing, so this one is saved under a number.
 */
const nuit = { name: ' ', sky: '#c7b6ff', ground: '#2a1d52', moon: '#ffe0a0', night: 0.2 };
const noms = (): string[] => ambiances().map(({ name }) => name);

beforeEach(() => cases.clear());

test('ambiences keep their order, and a nameless one gets the next number', () => {
  for (const name of ['', 'Brume', '  ', '']) ambianceGarde({ ...nuit, name });
  expect(noms()).toEqual(['Ambiance 1', 'Brume', 'Ambiance 3', 'Ambiance 4']);
  ambianceRetire(1);
  expect(noms()).toEqual(['Ambiance 1', 'Ambiance 3', 'Ambiance 4']);
  expect(ambiances()[0]).toEqual({ ...nuit, name: 'Ambiance 1' });
});

test.each(['[{"name":"Brume","sky"', '{"name":"Brume"}', '[{"name":"Brume","sky":"rouge"}]'])(
  'what can’t be read is put aside before the next save: %s',
  (texte) => {
    cases.set('crivane.ambiances', texte);
    expect(ambiances()).toEqual([]);
    ambianceGarde(nuit);
    expect(noms()).toEqual(['Ambiance 1']);
    // Looked up by value, because the key of the copy ends in the time of the save.
    expect([...cases.values()]).toContain(texte);
  },
);
