/*
 * Checks flights, lips and ollies against fixed numbers, so a changed weight, step or landing rule
 * shows as a shifted metre or degree. Ground and ramps are plain functions of distance:
 * trajectoire follows one until the path meets it, and levre samples one for its steepest run.
 */
import { describe, expect, test } from 'vitest';
import {
  calageOllie,
  directionSortieRail,
  GRAVITE_ESSAIS,
  olliePoseTampon,
  vgravDe,
} from './ollie';
import { G_JEU, G_SCALE, levre, trajectoire } from './saut';

const depart = { x0: 0, y0: 0, z0: 0, hx: 1, hz: 0 };

describe('flight', () => {
  test('over level ground', () => {
    // No g is given, so G_VOL applies. 90 km/h is 25 m/s, 23.5 of it forward and 8.55 up, and on
    // level ground the path comes down as steeply as it rose.
    const t = trajectoire({ ...depart, vKmh: 90, angleDeg: 20, sol: () => 0 });
    expect(t.ok).toBe(true);
    expect(t.portee).toBeCloseTo(10.92, 1);
    expect(t.duree).toBeCloseTo(0.465, 2);
    expect(t.hauteurMax).toBeCloseTo(0.99, 1);
    expect(t.angleChocDeg).toBeCloseTo(20, 0);
  });

  // Range here goes as 1/g: 35.1 / 23.4 = 1.5, the ratio of G_VOL to G_JEU.
  test.each([
    [undefined, 23.4],
    [G_JEU, 35.1],
  ])('down a slope under %s m/s² it carries %f m', (g, portee) => {
    const sol = (x: number): number => -x * Math.tan((15 * Math.PI) / 180);
    const t = trajectoire({ ...depart, vKmh: 100, angleDeg: 20, sol, g });
    expect(t.portee).toBeCloseTo(portee, 0);
    expect(t.penteSolDeg).toBeCloseTo(15, 6);
  });

  test('a lip under the snow starts on it; a chasm has no landing', () => {
    expect(
      trajectoire({ ...depart, y0: -2, vKmh: 60, angleDeg: 0, sol: () => 0 }).points[0],
    ).toEqual([0, 0, 0]);
    // The flight drops about 0.07x² and the ground x², so the gap only grows until maxM, 400 by
    // default, ends the loop.
    const chute = trajectoire({ ...depart, vKmh: 60, angleDeg: 0, sol: (x) => -x * x });
    expect(chute).toMatchObject({ ok: false, arrivee: null, portee: 400 });
  });
});

describe('lip', () => {
  /** Climbs at 19° to 1.5 m from its end, rounds off, and falls behind. */
  const rampe = (s: number): number =>
    Math.abs(s) > 4
      ? Number.NaN
      : s > 3.9
        ? 0
        : 0.344 * Math.min(s, 2.4) + 0.1 * Math.max(0, s - 2.4);

  test('the sled leaves where the ramp is steepest, not at its rounded top', () => {
    const l = levre(rampe, 4);
    expect(l?.sens).toBe(1);
    expect(l?.angleDeg).toBeCloseTo(19, 0);
    // A 0.5 m run that ends past 2.4 takes in the 0.1 slope and measures less than 0.344, whose
    // arctangent is 19°.
    expect(l?.s).toBeLessThan(2.5);
  });

  test('nothing to read, no lip', () => {
    expect(levre(() => Number.NaN, 4)).toBeNull();
    // A window of 0.2 m is shorter than the 0.5 m run, so no slope is measured.
    expect(levre(rampe, 4, { fenetre: 0.2 })).toBeNull();
  });
});

describe('ollie', () => {
  test.each(GRAVITE_ESSAIS)('weight ×%f: same height, same time off a rail', (f) => {
    const vgrav = vgravDe(G_SCALE * f);
    const c = calageOllie(vgrav, { hMax: 0.86, crestMax: 1.12, railT: 0.72 });
    expect(c.hauteur_m).toBeCloseTo(0.86, 9);
    // vy loses vgrav in each step, so rising and falling back takes 2·vy / vgrav steps.
    expect((2 * c.popGain * 1.12 * c.ollieK) / vgrav / 60).toBeCloseTo(0.72, 9);
  });

  test('a flick given while a landing presses is kept and handed back once', () => {
    const seuil = 0.0975;
    expect(olliePoseTampon(0, 0.09, true, seuil).tampon).toBe(0);
    expect(olliePoseTampon(0, 0.5, true, seuil).tampon).toBe(0.5);
    // The stronger flick wins: 0.41 doesn't replace the 0.5 already kept.
    expect(olliePoseTampon(0.5, 0.41, true, seuil).tampon).toBe(0.5);
    expect(olliePoseTampon(0.5, 0.34, false, seuil)).toEqual({ tampon: 0, pop: 0.5, libere: true });
    expect(olliePoseTampon(0, 0.3, false, seuil)).toEqual({ tampon: 0, pop: 0.3, libere: false });
  });

  test('steering turns the way off a rail by 8° at most', () => {
    const max = (8 * Math.PI) / 180;
    expect(directionSortieRail(0, 5, max)).toEqual(directionSortieRail(0, 1, max));
    expect(directionSortieRail(0, 1, max).angle).toBeCloseTo(-max, 12);
    expect(directionSortieRail(1, Number.NaN, max).angle).toBe(1);
  });
});
