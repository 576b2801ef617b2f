import { expect, test, vi } from 'vitest';
import { CLE_QUALITE_AUTO, creeQualiteAuto, profilAuto } from './qualite-auto';

const BASE = { resolution: 1, ombres: 1 };
const JOUR = 24 * 3600 * 1000;

function monte(memoire: unknown = null, leger = false) {
  const stocke = new Map([[CLE_QUALITE_AUTO, JSON.stringify(memoire)]]);
  const applique = vi.fn();
  const q = creeQualiteAuto({
    base: BASE,
    signature: 'ecran',
    leger,
    stockage: { getItem: (c) => stocke.get(c) ?? null, setItem: (c, v) => void stocke.set(c, v) },
    applique,
    maintenant: () => 100 * JOUR,
  });
  let t = 0;
  /** Rides for `s` seconds at `fps` images a second. */
  const roule = (s: number, fps: number) => {
    for (let fin = t + s * 1000; t < fin; ) q.note((t += 1000 / fps), true);
  };
  return {
    q,
    applique,
    roule,
    niveau: () => q.etat().niveau,
    memoire: () => stocke.get(CLE_QUALITE_AUTO),
  };
}

test('a fast machine keeps everything and remembers it', () => {
  const m = monte();
  m.roule(60, 60);
  expect(m.q.etat()).toMatchObject({ niveau: 0, changements: 0, confirme: true });
  expect(JSON.parse(m.memoire()!)).toMatchObject({ signature: 'ecran', niveau: 0 });
});

test('two slow windows in a row cost a step, one alone nothing, a collapse a step at once', () => {
  const m = monte();
  m.roule(5.2, 50);
  expect(m.niveau()).toBe(0);
  m.roule(2.6, 50);
  expect(m.niveau()).toBe(1);
  expect(m.applique).toHaveBeenLastCalledWith({ resolution: 0.85, ombres: 1, flocons: 1 });
  m.roule(5.2, 30);
  expect(m.niveau()).toBe(2);
});

test('after 30 smooth seconds a step up is tried; one slow window ends the try for 2 minutes', () => {
  const m = monte({ signature: 'ecran', niveau: 1, date: 99 * JOUR });
  expect(m.niveau()).toBe(1);
  m.roule(34, 60);
  expect(m.niveau()).toBe(0);
  m.roule(5.2, 50);
  expect(m.niveau()).toBe(1);
  m.roule(100, 60);
  expect(m.niveau()).toBe(1);
  m.roule(60, 60);
  expect(m.niveau()).toBe(0);
});

test('three images in a row of more than a second cost a step, scattered stalls nothing', () => {
  const m = monte();
  for (let i = 0; i < 4; i++) {
    m.roule(2.2, 0.9);
    m.roule(1, 60);
  }
  expect(m.niveau()).toBe(0);
  m.roule(3.3, 0.9);
  expect(m.niveau()).toBe(1);
  m.roule(100, 0.5);
  expect(m.niveau()).toBe(4);
});

test('without a card the lightest picture comes first, and a better one once all runs smoothly', () => {
  const m = monte(null, true);
  expect(m.applique).toHaveBeenLastCalledWith({ resolution: 0.55, ombres: -1, flocons: 0.45 });
  m.roule(34, 60);
  expect(m.niveau()).toBe(3);
  expect(monte({ signature: 'ecran', niveau: 1, date: 99 * JOUR }, true).niveau()).toBe(1);
});

test.each([
  ['another screen', { signature: 'autre', niveau: 2, date: 99 * JOUR }],
  ['half a level', { signature: 'ecran', niveau: 1.5, date: 99 * JOUR }],
  ['an unknown level', { signature: 'ecran', niveau: 5, date: 99 * JOUR }],
  ['a week ago', { signature: 'ecran', niveau: 2, date: 93 * JOUR }],
  ['tomorrow', { signature: 'ecran', niveau: 2, date: 101 * JOUR }],
  ['no date', { signature: 'ecran', niveau: 2 }],
  ['a text', 'rien'],
])('a memory of %s is ignored', (_nom, memoire) => {
  expect(monte(memoire).niveau()).toBe(0);
});

test('the player’s own choices are caps', () => {
  const legere = { resolution: 0.7, ombres: 2 };
  expect(profilAuto(1, legere)).toEqual({ ...legere, flocons: 1 });
  expect(profilAuto(4, legere)).toEqual({ resolution: 0.55, ombres: -1, flocons: 0.45 });
  expect(profilAuto(0, { resolution: 1, ombres: -1 }).ombres).toBe(-1);
});
