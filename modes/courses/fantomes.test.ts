/*
 * Runs the ghost update without page or scene and reads what it hands to the mocked display calls.
 * State is shared: `playing`, set in the first test, stays true for the second.
 */
import { expect, test, vi } from 'vitest';

/**
 * Mock factories are lifted above the imports, so the spy they use must be created there too.
 */
const { coupChrono } = vi.hoisted(() => {
  vi.stubGlobal('document', { getElementById: () => null });
  return { coupChrono: vi.fn() };
});
vi.mock('../descentes/chrono-coup', () => ({ coupChrono, coupChronoReset: vi.fn() }));
// With the race clock at 0, the gap equals the recorded second of the nearest point.
vi.mock('./course-chrono', () => ({ crMsCourse: () => 0 }));
vi.mock('./fantome-luge', () => ({
  fantomeCache: vi.fn(),
  fantomeMontre: vi.fn(),
  ligneRecord: vi.fn(),
}));

import { enCarte } from '../../commun/coordonnees';
import { type Course, etatDescente } from '../../etat/etat-descente';
import { etatJeu } from '../../etat/etat-jeu';
import { lugeEcrite } from '../../etat/etat-luge';
import { POST_NOMS } from '../../terrain/formes/versants';
import { records } from '../progres/records';
import { ligneRecord } from './fantome-luge';
import { fantEteint, fantomeMaj, reglages } from './fantomes';

test('a race that starts anew compares with the start of the record, not with where it was left', () => {
  const pts = Array.from({ length: 200 }, (_, k) => [6 * k, 0, k]).flat();
  records.f.Nuit = { ms: 199_000, pts };
  Object.assign(etatDescente, { COURSES: [{ nom: 'Nuit' } as Course], crEnCours: 0 });
  etatJeu.playing = true;
  const ecartA = (metres: number): number => {
    lugeEcrite.rx = enCarte(metres);
    fantomeMaj();
    return coupChrono.mock.lastCall?.[0];
  };
  // 300 m at 6 m a point is point 50, reached after 50 s.
  expect(ecartA(300)).toBe(50);
  fantEteint();
  // Had the search gone on from point 50, it would begin at point 20, only 120 m away and so
  // accepted, and give 20.
  expect(ecartA(0)).toBe(0);
});

test('the line lies ahead of the rider, or where the ghost has been', () => {
  const pts = Array.from({ length: 200 }, (_, k) => [6 * k, 0, k]).flat();
  records.f[POST_NOMS[0]] = { ms: 199_000, pts };
  Object.assign(etatDescente, { crEnCours: -1, chrono: true, versantCible: 0 });
  // Rider at point 50, ghost at point 40: the two settings can't give the same range by chance.
  Object.assign(lugeEcrite, { started: true, elapsed: 40, rx: enCarte(300) });
  fantomeMaj();
  expect(ligneRecord).toHaveBeenLastCalledWith(pts, 50);
  reglages.ENABLE_LIGNE_RECORD = false;
  fantomeMaj();
  expect(ligneRecord).toHaveBeenLastCalledWith(pts, 0, 40);
});
