import { expect, test } from 'vitest';
import { ROCK_PAS_M } from '../world/roche/roche';
import { dessineCourses } from './courses';
import { LIBRE, SAUTS } from './lieux';
import { creeLits } from './lits';

/** A cone of 16° with humps 12 m high everywhere. */
const sol = (x: number, z: number): number =>
  700 - 0.28 * Math.hypot(x, z) + 12 * Math.sin(x / 31) * Math.cos(z / 43);
const lits = creeLits(sol);
const h = (x: number, z: number): number => sol(x, z) + lits(x, z);

test('on humps of any shape, lips climb as a sled needs it, right across the piste', () => {
  const [nom, rayons] = SAUTS[0];
  expect(nom).toBe('Le Mur d’Zuvuriz');
  for (const rayon of rayons) {
    const bord = Math.round(rayon / ROCK_PAS_M) * ROCK_PAS_M;
    for (const cote of [-14, 0, 14]) {
      const montee = (h(cote, bord) - h(cote, bord - ROCK_PAS_M)) / ROCK_PAS_M;
      const degres = (Math.atan(montee) * 180) / Math.PI;
      expect(degres, `${rayon} m, ${cote} m beside the axis`).toBeGreaterThan(18.5);
      expect(degres).toBeLessThan(24);
    }
  }
});

test('the free race falls all the way between the humps', () => {
  const [chemin] = dessineCourses()[LIBRE].chemins;
  // Beds fade in over the first and last metres.
  const hauteurs = chemin.slice(6, -6).map(([x, z]) => h(x, z));
  const nues = chemin.slice(6, -6).map(([x, z]) => sol(x, z));
  const monte = (l: number[]): number => Math.max(...l.slice(1).map((y, k) => y - l[k]));
  expect(monte(nues)).toBeGreaterThan(0.5);
  expect(monte(hauteurs)).toBeLessThan(0);
});
