/*
 * Flattens the undulations with `fnb(0)`, then asks for them again and compares the same three
 * heights. They must match exactly, because the command puts back the stored array instead of
 * adding the undulations again.
 */
import { expect, test } from 'vitest';
import { chargeSol } from '../../atelier/montagne';
import { elevAt } from '../../terrain/hauteurs/elevation';
import { commandes } from './commandes-neige';

test('the foot of the slopes loses its undulations, and gets them back as they were', async () => {
  await chargeSol();
  const hauteurs = () => [0.03, 0.5, 0.75].map((v) => elevAt(0.95, v));
  const avant = hauteurs();
  expect(commandes.fnb(0)).toContain('terrain refait');
  expect(Math.max(...hauteurs().map((h, i) => Math.abs(h - avant[i])))).toBeGreaterThan(0.5);
  expect(commandes.fnb(600)).toContain('terrain refait');
  expect(hauteurs()).toEqual(avant);
});
