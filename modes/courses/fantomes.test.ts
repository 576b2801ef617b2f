import { expect, test, vi } from 'vitest';

const { coupChrono } = vi.hoisted(() => {
  vi.stubGlobal('document', { getElementById: () => null });
  return { coupChrono: vi.fn() };
});
vi.mock('../descentes/chrono-coup', () => ({ coupChrono, coupChronoReset: vi.fn() }));
vi.mock('./course-chrono', () => ({ _crMsCourse: () => 0 }));
vi.mock('./fantome-luge', () => ({
  fantomeCache: vi.fn(),
  fantomeMontre: vi.fn(),
  ligneRecord: vi.fn(),
}));

import { enCarte } from '../../commun/coordonnees';
import { type Course, etatDescente } from '../../etat/etat-descente';
import { etatJeu } from '../../etat/etat-jeu';
import { lugeEcrite } from '../../etat/etat-luge';
import { records } from '../progres/records';
import { _fantEteint, fantomeMaj } from './fantomes';

test('a race that starts anew compares with the start of the record, not with where it was left', () => {
  const pts = Array.from({ length: 200 }, (_, k) => [6 * k, 0, k]).flat();
  records.f.Nuit = { ms: 199_000, pts };
  Object.assign(etatDescente, { COURSES: [{ nom: 'Nuit' } as Course], _crEnCours: 0 });
  etatJeu.playing = true;
  const ecartA = (metres: number): number => {
    lugeEcrite.rx = enCarte(metres);
    fantomeMaj();
    return coupChrono.mock.lastCall?.[0];
  };
  expect(ecartA(300)).toBe(50);
  _fantEteint();
  expect(ecartA(0)).toBe(0);
});
