/*
 * Counts living sparks and flames straight from the geometry's arrays, after bursts and a number
 * of images, to check how many appear, when they end and how far they fly.
 */
import { Object3D } from 'three';
import { expect, test } from 'vitest';
import { creeEtincellesPatin } from './etincelles-patin';
import { creeFlammes, FL_MAX } from './flammes-go';

const choc = { x: 5, y: 1, z: 5, dx: 0, dz: 1, nx: 1, nz: 0 };

// Above a force of 1 the number of sparks grows no more.
test.each([
  [0, 3],
  [0.5, 5],
  [1, 6],
  [7, 6],
])('a hit of %s throws %s sparks, which die and are no longer drawn', (force, n) => {
  const { frappe, maj, points } = creeEtincellesPatin(new Object3D());
  frappe({ ...choc, force });
  const hauteurs = () =>
    [...points.geometry.attributes.position.array].filter((_, i) => i % 3 === 1);
  // The hit is at height 1, so a height above 0 marks a living spark.
  expect(hauteurs().filter((y) => y > 0)).toHaveLength(n);
  for (let i = 0; i < 20; i++) maj(1 / 60);
  expect(points.visible).toBe(false);
  expect(hauteurs().filter((y) => y > 0)).toHaveLength(0);
});

test('flames burn out, and a fifth burst takes the place of the first', () => {
  const { geometrie, jaillis, brule } = creeFlammes();
  const vives = () => [...geometrie.attributes.aLife.array].filter((v) => v < 1).length;
  jaillis(0, 0, 0, 0, 1);
  expect(brule(1 / 60)).toBe(true);
  expect(vives()).toBe(38);
  for (let n = 0; n < 4; n++) jaillis(0, 0, 0, 0, 1);
  brule(1 / 60);
  // Five bursts ask for 5 * 38 flames, yet the count must end at `FL_MAX`.
  expect(vives()).toBe(FL_MAX);
  for (let i = 0; i < 40; i++) brule(1 / 60);
  expect([brule(1 / 60), vives()]).toEqual([false, 0]);
});

test('flames fly as far at any image rate', () => {
  const loin = [30, 120].map((ips) => {
    const { geometrie, jaillis, brule } = creeFlammes();
    jaillis(0, 0, 0, 0, 1);
    // Both rates cover 0.2 s: 6 images at 30 a second, 24 at 120. Dividing by 38 cancels out in
    // the ratio below.
    for (let i = 0; i < ips / 5; i++) brule(1 / ips);
    const z = [...geometrie.attributes.position.array].filter((_, i) => i % 3 === 2);
    return z.reduce((a, b) => a + b) / 38;
  });
  expect(loin[0] / loin[1]).toBeGreaterThan(0.7);
  expect(loin[0] / loin[1]).toBeLessThan(1.4);
});
