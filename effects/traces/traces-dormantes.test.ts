/*
 * Tests the lines of earlier riders and the ribbon geometry that is built from `ppath`. The ribbon
 * tests call `tgBuild` around a centre, then read the vertices back from the geometry that
 * `tgInit` returns. They share module state: `ppath` is refilled before each test, but nothing
 * resets `ENABLE_TG_ETALE`, so each ribbon test sets it first.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { POST_AXES } from '../../terrain/formes/versants';
import { trkBuildCurves, trkFade } from '../hors-jeu/traces-autres';
import { reglages, tgAvance, tgBuild, tgInit, tgJob } from '../hors-jeu/traces-rubans';
import { ppath } from './trace-lugeur';

// Even ground at 20 m.
vi.mock('../../terrain/dessin/sol-dessine', () => ({ hDessineXZ: () => 20 }));

test('riders before us came down each slope in turns, within its width', () => {
  const lignes = trkBuildCurves();
  expect(lignes).toHaveLength(80);
  expect(trkBuildCurves()).toBe(lignes);
  lignes.forEach((ligne, k) => {
    const a = POST_AXES[Math.floor(k / 20)];
    // Distance down the slope's axis; `i` is the index of an x, with its z right after it.
    const le_long = (i: number) => ligne[i] * Math.cos(a) + ligne[i + 1] * Math.sin(a);
    const [debut, fin] = [le_long(0), le_long(ligne.length - 2)];
    expect(debut).toBeGreaterThanOrEqual(120);
    expect(debut).toBeLessThan(1620);
    expect(fin - debut).toBeGreaterThan(126);
    expect(fin - debut).toBeLessThanOrEqual(250.01);
    for (let i = 0; i < ligne.length; i += 2) {
      expect(Math.abs(ligne[i + 1] * Math.cos(a) - ligne[i] * Math.sin(a))).toBeLessThan(135);
    }
  });
  // 102 numbers are 51 points, so index 100 is the last point and both ends fade to 0.
  const fondus = [0, 2, 28, 60, 100].map((i) => trkFade(i, 102));
  expect(fondus).toEqual([0, 0.075, 1, 1, 0]);
});

/** A straight line down +z, 1.5 m a point. */
beforeEach(() => {
  ppath.length = 0;
  for (let k = 0; k < 260; k++) ppath.push(10, 100 + 1.5 * k);
});

const positions = (): number[] => {
  const geo = tgInit();
  // Only the drawn part of the buffer counts; the copy outlives the next build.
  return [...geo.attributes.position.array.slice(0, 3 * geo.drawRange.count)];
};

test('the furrow lies on the snow near its centre, the same in one go and in slices', () => {
  reglages.ENABLE_TG_ETALE = false;
  tgBuild(10, 100);
  const dUnCoup = positions();
  const z = dUnCoup.filter((_, i) => i % 3 === 2);
  const x = dUnCoup.filter((_, i) => i % 3 === 0);
  expect([Math.min(...x), Math.max(...x)]).toEqual([expect.closeTo(9.6), expect.closeTo(10.4)]);
  expect(Math.min(...z)).toBeCloseTo(100);
  // The line runs on to z = 488.5, yet the ribbon stops within 220 m of the centre.
  expect(Math.max(...z)).toBeGreaterThan(318);
  expect(Math.max(...z)).toBeLessThanOrEqual(320);
  const y = dUnCoup.filter((_, i) => i % 3 === 1);
  // Grooves of 3 to 5 cm, with half as high a lip.
  expect(Math.min(...y)).toBeGreaterThan(19.92);
  expect(Math.min(...y)).toBeLessThan(19.94);
  expect(Math.max(...y)).toBeCloseTo(20.006, 2);
  const { array } = tgInit().attributes.normal;
  for (let i = 0; i < 300; i += 3) expect(array[i + 1]).toBeGreaterThan(0);

  reglages.ENABLE_TG_ETALE = true;
  tgBuild(10, 100);
  let tranches = 0;
  // Ends only once the job reports `fini`; the count then proves that the work was split.
  for (; !tgJob?.fini; tranches++) tgAvance(0);
  expect(tranches).toBeGreaterThan(10);
  expect(positions()).toEqual(dUnCoup);
});

test('no triangle crosses a jump, and a short ride has no ribbon yet', () => {
  reglages.ENABLE_TG_ETALE = false;
  // Points 60 to 79 give way to one NaN pair, which leaves a gap from z = 188.5 to 220.
  ppath.splice(120, 40, Number.NaN, Number.NaN);
  tgBuild(10, 100);
  const p = positions();
  expect(p.length).toBeGreaterThan(0);
  expect(p.some(Number.isNaN)).toBe(false);
  // Nine numbers make a triangle, so these are the z of its three corners.
  for (let i = 2; i < p.length; i += 9) {
    const bouts = [p[i], p[i + 3], p[i + 6]];
    expect(Math.max(...bouts) - Math.min(...bouts)).toBeLessThan(1);
  }
  ppath.length = 160;
  tgBuild(10, 100);
  expect([positions(), tgJob?.fini]).toEqual([[], true]);
});
