/*
 * Lays the beds and jumps of creeLits over a made-up slope and measures the ground that results.
 * One test takes the angle of the run-up to each jump, on the axis and near both edges; the other
 * walks the free race and looks for any rise.
 */
import { expect, test } from 'vitest';
import { ROCK_PAS_M } from '../world/roche/roche';
import { dessineCourses } from './courses';
import { LIBRE } from './lieux';
import { creeLits } from './lits';
import { horsSauts, listeSauts } from './sauts';

/** A cone of 16° with humps 12 m high everywhere. */
const sol = (x: number, z: number): number =>
  700 - 0.28 * Math.hypot(x, z) + 12 * Math.sin(x / 31) * Math.cos(z / 43);
const lits = creeLits(sol);
const h = (x: number, z: number): number => sol(x, z) + lits(x, z);

test('on humps of any shape, lips climb as a sled needs it, right across the piste', () => {
  const sauts = listeSauts();
  expect(sauts.length).toBeGreaterThan(20);
  for (const { nom, s, x, z, dx, dz, demi, biais, rang } of sauts) {
    for (const droite of [-0.9 * demi, 0, 0.9 * demi]) {
      const long = rang * ROCK_PAS_M;
      // Height m metres along the axis from the lip, droite metres to the side. The lip lies
      // askew, so droite * biais shifts the start along the axis with it.
      const sur = (m: number): number =>
        h(x + dx * (droite * biais + m) - dz * droite, z + dz * (droite * biais + m) + dx * droite);
      const degres = (Math.atan((sur(0) - sur(-long)) / long) * 180) / Math.PI;
      expect(degres, `${nom}, ${s} m, ${droite} m beside the axis`).toBeGreaterThan(18.5);
      expect(degres, `${nom}, ${s} m, ${droite} m beside the axis`).toBeLessThan(24);
    }
  }
});

test('the free race falls all the way between the humps, but for its jump', () => {
  const [chemin] = dessineCourses()[LIBRE].chemins;
  // Beds fade in over the first and last metres.
  const libre = horsSauts();
  const points = chemin.slice(6, -6).filter(([x, z]) => libre(x, z) === 1);
  const hauteurs = points.map(([x, z]) => h(x, z));
  const nues = points.map(([x, z]) => sol(x, z));
  // Greatest rise between neighbours: slice(1) makes l[k] the point before y, so 5, 3, 4 gives 1.
  const monte = (l: number[]): number => Math.max(...l.slice(1).map((y, k) => y - l[k]));
  // The bare slope must climb somewhere, or the next check would prove nothing.
  expect(monte(nues)).toBeGreaterThan(0.5);
  expect(monte(hauteurs)).toBeLessThan(0);
});
