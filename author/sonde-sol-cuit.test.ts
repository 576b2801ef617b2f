// The baked ground and its recipe, as a page has them at the end of loading.
import { expect, test } from 'vitest';
import { chargeSol, lisImage } from '../atelier/montagne';
import { cuissonEnCours } from '../terrain/hauteurs/elevation';
import { decode16 } from '../terrain/hauteurs/image-hauteurs';
import { RELIEF_HI, RELIEF_LO, reliefInjecte } from '../terrain/hauteurs/relief';
import { verifSolCuit } from './sonde-sol-cuit';

test('they agree but under buildings, and measuring changes nothing', async () => {
  expect(verifSolCuit()).toBeUndefined();
  await chargeSol();
  const { n, px } = await lisImage('relief');
  reliefInjecte(decode16(px, RELIEF_LO, RELIEF_HI), n);
  // Zero falls back to the default number of points, hence the 3000 below.
  const r = verifSolCuit(0)!;
  expect(r).toMatchObject({ points: 3000 });
  expect(r.median).toBeLessThan(0.01);
  expect(r.p99).toBeLessThan(0.1);
  expect(r.parRayon.reduce((t, { n }) => t + n, 0)).toBe(3000);
  // Measuring switches baking on for a while; left on, it would change later readings of the
  // ground.
  expect(cuissonEnCours).toBe(false);
  // The points come from a fixed seed, so a second run must give the same figures exactly.
  expect(verifSolCuit()).toEqual(r);
});
