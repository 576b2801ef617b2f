/*
 * Sows places by the tower and log rules on made-up ground, where the outcome can be checked.
 */
import { expect, test } from 'vitest';
import { TOURS, TRONCS } from '../../ride/chocs/troncs';
import { placesSemees } from './semis';

const partout = () => true;

test('a rule that wants more keeps the places that it had, apart and off steep ground', () => {
  // Half of the map is a slope of 40°.
  const sol = (u: number) => Math.max(0, (u - 0.5) * 5000 * 0.84);
  const dix = placesSemees({ ...TOURS, n: 10 }, sol, partout);
  const vingt = placesSemees(TOURS, sol, partout);
  expect(dix).toHaveLength(10);
  expect(vingt.slice(0, 10)).toEqual(dix);
  // The slope starts at u = 0.5, which is x = 0, so only the flat half takes towers.
  expect(Math.max(...vingt.map(({ x }) => x))).toBeLessThan(2);
  const ecarts = vingt.flatMap((a, i) =>
    vingt.slice(i + 1).map((b) => Math.hypot(a.x - b.x, a.z - b.z)),
  );
  expect(Math.min(...ecarts)).toBeGreaterThanOrEqual(TOURS.sepM);
});

test('a rule without room gives up', () => {
  // The map ends near x = 2500, so all 200 × 5 draws are refused.
  const dehors = (x: number): boolean => x > 2600;
  expect(placesSemees({ ...TRONCS, n: 5 }, () => 0, dehors)).toEqual([]);
});
