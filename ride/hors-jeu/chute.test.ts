/*
 * Runs whole falls at 60 steps a second and checks when they begin, how far they roll and how they
 * leave the rider. The helper clears the last fall, asks chuteDeclenche for a new one and steps
 * chuteMaj until e.chute is off. All of it works on the one shared e, so each fall has to start
 * from chuteRaz.
 */
import { expect, test, vi } from 'vitest';

vi.mock('../../audio/sons-luge', () => ({ playPoof() {} }));
vi.mock('../lugeur/lugeur', () => ({ etatLugeur: { riderBones: null } }));

import { lugeEcrite as e } from '../../etat/etat-luge';
import { vitesseLaterale } from './chute';
import { chuteDeclenche, chuteMaj, chutePose, chuteRaz } from './chute-jeu';

const TOUR = 2 * Math.PI;

/** Falls at `kmh`, `deg` degrees off the path: whole turns made, steps, and speed kept. */
function tombe(kmh: number, deg: number) {
  chuteRaz();
  e.s = 1;
  const ecart = (deg * Math.PI) / 180;
  const v = kmh / 3.6;
  if (!chuteDeclenche(vitesseLaterale(v, ecart), ecart, v)) return null;
  let pas = 0;
  let roulis = 0;
  for (; e.chute; pas++) {
    // Read before the step: once the fall has ended the roll is near 0 again, and the count would
    // be lost.
    roulis = Math.abs(e.chuteRoulis);
    chuteMaj(1 / 60);
  }
  return { tours: Math.round((roulis / TOUR) * 100) / 100, pas, garde: e.s };
}

// With g at 9.81, 80 km/h give 10.2 m/s beyond VLAT, 11.2 rad/s and 0.82 of a turn, rounded to 1.
// At 71 km/h it is 0.47, rounded to 0, and no fall begins.
test.each([
  ['held by the edges', 43, 90, null],
  ['too weak to come round', 71, 90, null],
  ['one turn', 80, 90, 1],
  ['three turns', 110, 90, 3],
  ['no faster than four a second', 200, 90, 4],
  ['a slanted landing', 100, 30, null],
])('%s', (_nom, kmh, deg, tours) => {
  expect(tombe(kmh, deg)?.tours ?? null).toBe(tours);
});

test('he ploughs, then gets up facing forward without a jump', () => {
  e.switchOn = 1;
  const { pas, garde } = tombe(110, 90)!;
  expect(pas).toBe(107);
  expect(garde).toBeCloseTo(0.62, 1);
  expect(e.switchOn).toBe(0);
  expect(e.switchVis).toBeGreaterThan(0.5);
  expect(Math.abs(e.chuteRoulis)).toBeLessThan(0.05);
  expect(chutePose()).toBe(0);
  for (let i = 0; i < 60; i++) chuteMaj(1 / 60);
  expect([e.chuteRoulis, e.chuteTangage, e.chuteLift]).toEqual([0, 0, 0]);
});
