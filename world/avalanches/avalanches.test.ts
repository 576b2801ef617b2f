/*
 * Checks the speed and heading of flowing snow, the conditions under which a corridor may start,
 * and the contact of a step with a slab. The ground is made up: height functions take a share of
 * the map, and W turns shares into metres, with x = 0 at a share of 0.5 in the helpers. Single
 * checks and the search use the same invented face, so a change to its shape moves both.
 */
import { describe, expect, test } from 'vitest';
import { chercheDeparts, controleDepart, ECART_MIN, graineDe } from '../hors-jeu/avalanche-departs';
import { COULOIRS, type Couloir } from './avalanche-couloirs';
import { pasBloc, pasEcoulement } from './avalanche-ecoulement';
import { AVAL } from './avalanche-reglages';
import { contactPlaque, dansPumptrack, formePlaque } from './plaque-forme';

const W = 5000;
const rad = (degres: number): number => (degres * Math.PI) / 180;

describe('flow', () => {
  test.each([15, 25, 40, 50])('down %d° snow tends to where friction holds it', (degres) => {
    // The steady speed is where the pull left after friction equals v² / XI. Where friction wins,
    // the root gets 0 and the snow must stop.
    const force = Math.sin(rad(degres)) - AVAL.MU * Math.cos(rad(degres));
    const vitesse = Math.min(AVAL.V_MAX, Math.sqrt(AVAL.XI * Math.max(0, force)));
    const H = (u: number): number => -u * W * Math.tan(rad(degres));
    const bloc = { x: 0, z: 0, dx: 0, dz: 1, v: 6 };
    for (let k = 0; k < 3000; k++) {
      // The 3000 steps last 300 s, enough to carry the block far over the map; on an even plane
      // the reset leaves the slope the same.
      bloc.x = 0;
      pasBloc(H, W, bloc, 0.1);
    }
    expect(bloc.v).toBeCloseTo(vitesse, 1);
    // The block sets out along z, across the slope, so this shows it has turned downhill. Stopped
    // snow need not have turned.
    if (vitesse) expect(bloc.dx).toBeCloseTo(1, 6);
  });

  test('a body at rest stays, and one that feels its own way slows on a climb', () => {
    expect(pasEcoulement(0, rad(40), 0)).toBe(0);
    const monte = { x: 0, z: 0, dx: -1, dz: 0, v: 10, directionnelle: true, inertie: 0 };
    pasBloc((u) => -u * W, W, monte, 0.1);
    expect(monte.v).toBeLessThan(9);
  });
});

/** A slope of 15° toward +x, with a face `haut` metres high that breaks at x = `pied`. */
const face =
  (pied: number, haut: number) =>
  (u: number): number => {
    const x = (u - 0.5) * W;
    // The face spreads over 40 m: with `haut` 30 it adds 30 / 40 = 0.75 to 0.27, about 46°; with 9
    // only 0.225, about 26°.
    return -0.27 * x - haut * Math.min(1, Math.max(0, (x - pied + 9) / 40));
  };
const couloir = (x: number, z = 0): Couloir => ({
  ...COULOIRS[12],
  u: x / W + 0.5,
  v: z / W + 0.5,
});
const libre = (): boolean => false;

describe('where avalanches start', () => {
  test.each([
    ['a high face', couloir(1000), 30, libre, []],
    ['an even slope', couloir(1000), 0, libre, ['pente', 'hauteur']],
    ['a low face', couloir(1000), 9, libre, ['pente', 'hauteur']],
    [
      'a slab that touches a piste',
      couloir(1000),
      30,
      (_x: number, z: number) => z > 20,
      ['piste'],
    ],
  ])('%s', (_nom, c, haut, surPiste, raisons) => {
    const { ok, raisons: r } = controleDepart(c, face(1000, haut), W, surPiste);
    expect([ok, r]).toEqual([!raisons.length, raisons]);
  });

  test('no slab may lie on the pumptrack', () => {
    const c = couloir(600, -1485);
    expect(controleDepart(c, face(600, 30), W, libre).raisons).toEqual(['pumptrack']);
    expect([
      dansPumptrack(354, -876),
      dansPumptrack(350, -866),
      dansPumptrack(350, -866, 2),
    ]).toEqual([true, false, true]);
  });

  test('the search keeps what still works, fills up well apart and always finds the same', () => {
    const H = face(1000, 30);
    const cherche = () =>
      chercheDeparts(H, W, libre, [couloir(1000, 40), couloir(-800)], { pas: 25 });
    // Only the first corridor stands at the face; the one at -800 lies on the even 15° slope and
    // is not kept.
    const { conserves, retenus } = cherche();
    expect(conserves).toBe(1);
    expect(retenus).toHaveLength(COULOIRS.length);
    expect(retenus[0].graine).toBe(COULOIRS[12].graine);
    for (const [i, a] of retenus.entries()) {
      for (const b of retenus.slice(i + 1)) {
        expect(Math.hypot(a.u - b.u, a.v - b.v) * W).toBeGreaterThan(ECART_MIN - 0.1);
      }
    }
    expect(cherche().retenus).toEqual(retenus);
  });

  test('the seed of a corridor follows from its place', () => {
    for (const { u, v, graine } of COULOIRS.slice(7)) expect(graineDe(u, v)).toBe(graine);
  });
});

// Metres along the way from where the slab begins to where the step starts and ends.
test.each([
  ['across it', -25, 34, 0],
  ['from inside', 35, 45, 35],
  ['short of it', -35, -5, null],
  ['in one leap', -75, 125, null],
])('a step %s', (_nom, de, vers, ou) => {
  const plaque = formePlaque(couloir(980), (u) => -u * W, W);
  expect(plaque.dx).toBe(1);
  // Offsets count from the slab's uphill edge. A step that begins inside touches where it begins,
  // and a leap of 200 m touches nothing although it passes over the slab.
  const bord = plaque.x - plaque.b;
  const contact = contactPlaque(plaque, bord + de, 0, bord + vers, 0);
  expect(contact && [contact.x - bord, contact.z]).toEqual(
    ou === null ? null : [expect.closeTo(ou, 6), 0],
  );
});
