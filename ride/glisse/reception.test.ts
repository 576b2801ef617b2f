/*
 * Checks the skid after a crooked landing: `receptionDebut` starts it, then `receptionGlissePas`
 * runs step by step until no sideways speed is left. Both write to the shared sled record, so
 * `glisse` sets speed and headings afresh. Several tests then read the end state straight from
 * that record.
 */
import { beforeEach, expect, test } from 'vitest';
import { drapeaux } from '../../commun/drapeaux';
import { lugeEcrite as e, VITESSE_MS } from '../../etat/etat-luge';
import { pasLuge } from './pas-luge';
import { receptionDebut, receptionGlissePas, recJournal } from './reception';

const DEG = Math.PI / 180;

/** Lands at `kmh`, `deg` degrees off the path, and skids to the end with the stick held. */
function glisse(deg: number, kmh: number, steer = 0) {
  Object.assign(e, { s: kmh / 3.6 / VITESSE_MS, ryaw: 0, tyaw: 0, airborne: false, recV: 0 });
  const { s } = e;
  receptionDebut(deg * DEG, 0.5 * Math.min(1, 1 - Math.cos(deg * DEG)));
  const depart = e.tyaw;
  let pas = 0;
  let autorite = 1;
  for (; e.recV > 0; pas++) {
    // The speed law sees the speed of the landing: only the skid's own loss is measured.
    pasLuge.vMS = kmh / 3.6;
    pasLuge.steer = steer;
    receptionGlissePas();
    // Read in the first step alone, because the steering comes back as the skid fades.
    if (pas === 0 && steer) autorite = pasLuge.steer / steer;
  }
  return { pas, garde: e.s / s, depart, autorite };
}

// The flag is shared by all tests and the last one turns it off.
beforeEach(() => {
  drapeaux.ENABLE_RECEP_GLISSE = true;
});

// At 72 km/h, 30° gives 10 m/s sideways; edges taking up 4.5 × 9.81 m/s² need 0.227 s, so 14
// steps. At 2° the skid would be shorter than one step, and the price is paid at once.
test.each([
  ['straight', 0, 100, 0, 1],
  ['2° off, too little to skid', 2, 72, 0, 0.9997],
  ['30° off', 30, 72, 14, 0.931],
  ['fully across', 90, 100, 38, 0.4977],
])('%s', (_nom, deg, kmh, pas, garde) => {
  const r = glisse(deg, kmh);
  expect(r.pas).toBe(pas);
  expect(r.garde).toBeCloseTo(garde, 3);
  expect([e.tyaw, e.recEcart, e.recU]).toEqual([e.ryaw, 0, 0]);
});

test('the path goes on along the flight, then swings into the runners', () => {
  expect(glisse(30, 72).depart).toBeCloseTo(30 * DEG);
  expect(e.ryaw).toBe(0);
  expect(recJournal.at(-1)).toMatchObject({ ecart_deg: 30, v_lat: 10, duree_vue_s: 0.233 });
});

test('steering toward the path ends the skid early and saves speed; the other way does nothing', () => {
  // Positive `deg` puts the path on the positive side, so -1 is the stick held against the skid.
  const aide = glisse(30, 72, -1);
  expect([aide.pas, aide.garde.toFixed(2)]).toEqual([8, '0.96']);
  expect(aide.autorite).toBeCloseTo(0.5, 1);
  expect(e.ryaw).toBeGreaterThan(0.1);
  expect(glisse(30, 72, 1).pas).toBe(14);
});

test('a take-off ends it, and the rest is never paid', () => {
  receptionDebut(0.5, 0.1);
  Object.assign(e, { airborne: true, s: 0.4 });
  receptionGlissePas();
  expect([e.recV, e.recU, e.recEcart, e.s]).toEqual([0, 0, 0, 0.4]);
});

test('switched off, the whole price is paid at the landing', () => {
  drapeaux.ENABLE_RECEP_GLISSE = false;
  expect(glisse(90, 100)).toMatchObject({ pas: 0, garde: 0.5 });
});
