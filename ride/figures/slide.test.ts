/*
 * Checks the rules of sliding with plain numbers, without a scene: which models are rails, which
 * headings board them, how a slide ends, how a flight is turned toward a rail, and how stances are
 * held and counted. The helpers `rail` and `vole` build a straight rail on flat ground and a
 * flight beside it, and the cases change one value at a time.
 */
import { expect, test } from 'vitest';
import { enCarte } from '../../commun/coordonnees';
import type { RailRec } from '../../etat/etat-objets';
import { grindDemande, grindFigure, grindNote, grindOlliePermis } from './grind';
import {
  angleAuRail,
  capRealigne,
  estRail,
  slideAccepte,
  slideDebut,
  slidePas,
  viseeGrilleRange,
  viseeRail,
} from './slide';
import { nomFigures } from './tricks';

const DEG = Math.PI / 180;

/** A rail whose middle stands at x, z in metres, 1 m high on flat ground. */
function rail(x: number, z: number, capDeg: number, demiLong = 16): RailRec {
  const [u, v] = [enCarte(x), enCarte(z)];
  return { rec: {}, u, v, cap: capDeg * DEG, demiLong, demiLargeur: 1, haut: 1, dessus: 1 };
}

test('a name declares a rail, a word inside another one does not', () => {
  const types = ['glb:rail-01.glb', 'glb:muret-slides.glb', 'glb:parc/Barre.glb'];
  expect(types.map(estRail)).toEqual([true, true, true]);
  expect(['glb:Trail.glb', 'rail-01.glb', undefined].map(estRail)).toEqual([false, false, false]);
});

// A rail can be ridden both ways, so 190° is the same line as 10° and the angle between them is 0.
// The limit lies at 30°.
test.each([
  [0, 0, true],
  [10, 190, true],
  [29.99, 0, true],
  [30.01, 0, false],
  [100, 0, false],
])('heading %d° on a rail at %d°: %s', (luge, capRail, accepte) => {
  expect(slideAccepte(angleAuRail(luge * DEG, capRail * DEG))).toBe(accepte);
});

test('a slide ends with its rail, and the nose turns the shorter way', () => {
  const slide = slideDebut(rail(0, 0, 0), -1, -15.5);
  // A step is 20 / 60 = 0.33 m: -15.83 is still within the half length of 16, -16.17 is past it.
  expect(slidePas(slide, 20, 1 / 60)).toBe(true);
  expect(slidePas(slide, 20, 1 / 60)).toBe(false);
  expect(slide.s).toBeCloseTo(-16.17, 2);
  // From 170° to -170° it is 20° through 180°, not 340° back; the result isn't wrapped, hence
  // 182.6.
  expect(capRealigne(170 * DEG, -170 * DEG, 0.32) / DEG).toBeCloseTo(182.6, 1);
});

/** Flies along +z, `x` metres beside a rail that lies there. */
const vole = (x: number, z: number, autres = {}) => ({
  rails: [rail(0, 0, 0)],
  u: enCarte(x),
  v: enCarte(z),
  y: 1,
  vx: 0,
  vz: 1,
  cap: 0,
  hFn: () => 0,
  ...autres,
});

// Headings grow from +z toward +x, so at x = 3 a flight along +z must turn by a negative angle to
// reach the rail at x = 0, and one along -z by a positive angle.
test.each([
  ['3 m to its left', vole(3, 0), -22],
  ['3 m to its right', vole(-3, 0), 22],
  ['too far away', vole(5.6, 0), 0],
  ['within its reach already', vole(1.9, 0), 0],
  ['near its end', vole(3, 10.5), 0],
  ['with the nose 29° off', vole(3, 0, { cap: 29 * DEG }), 0],
  ['5 m above', vole(3, 0, { y: 6.1 }), 0],
  ['the other way', vole(3, 0, { vz: -1, cap: Math.PI }), 22],
])('a flight %s turns by %o', (_nom, vol, degParS) => {
  const { rot, rail: vise } = viseeRail(vol);
  // `rot` is the turn of one step of 1/60 s in radians, hence the factor 60 for degrees per
  // second.
  expect((rot / DEG) * 60).toBeCloseTo(degParS, 5);
  expect(vise).toBe(degParS ? 0 : -1);
});

test('the cells around a flight hold every rail that it can aim at', () => {
  let graine = 1;
  const tire = (max: number): number => {
    // A fixed seed gives the same rails and flights in every run, so a failure can be repeated.
    graine = (graine * 16807) % 2147483647;
    return (graine / 2147483647) * max;
  };
  const rails = Array.from({ length: 60 }, () =>
    rail(tire(400) - 200, tire(400) - 200, tire(360), 2 + tire(30)),
  );
  const grille = viseeGrilleRange(rails);
  const compte = { examines: 0 };
  let trouves = 0;
  let vus = 0;
  for (let n = 0; n < 3000; n++) {
    const cap = tire(2 * Math.PI);
    const [vx, vz] = [Math.sin(cap), Math.cos(cap)];
    const vol = { ...vole(tire(400) - 200, tire(400) - 200), rails, cap, vx, vz, compte };
    const tous = viseeRail(vol);
    expect(viseeRail({ ...vol, grille })).toEqual(tous);
    // Read after the search by cells, so this adds up the rails which that search looked at, not
    // those of the full one.
    vus += compte.examines;
    if (tous.rail >= 0) trouves++;
  }
  // Without enough hits, the two searches could agree merely by finding nothing.
  expect(trouves).toBeGreaterThan(50);
  expect(vus / 3000).toBeLessThan(20);
});

// A new stance needs a push from 0.34 to 0.78; the one already held lasts from 0.30 to 0.82. So
// -0.31 keeps a nose grind but doesn't start one.
test.each([
  // stick, stance held so far, stance
  [-0.5, 0, 1],
  [0.5, 0, -1],
  [0.2, 0, 0],
  [-0.9, 0, 0],
  [-0.31, 0, 0],
  [-0.31, 1, 1],
  [-0.81, 1, 1],
  [-0.5, -1, 1],
])('stick at %d after stance %d: %d', (axe, avant, posture) => {
  expect(grindDemande(axe, avant)).toBe(posture);
});

test('only a full push forward, or the key, leaves a grind', () => {
  // The limit is 0.78 + 0.04 = 0.82. The arrow function keeps the index that map passes from
  // counting as `clavierAvant`.
  expect([-0.83, -0.8, 1].map((axe) => grindOlliePermis(axe))).toEqual([true, false, false]);
  expect(grindOlliePermis(0, true)).toBe(true);
});

test('every metre counts for the stance in which it was ridden', () => {
  const slide = slideDebut(rail(0, 0, 0), 1, 0);
  for (const [metres, grind] of [
    [3, 0],
    [2, 1],
    [2, 1],
    [1, 0],
  ]) {
    slide.grind = grind;
    slide.s += metres;
    // The second argument is the place before the step. Equal stances in a row merge, 2 + 2 = 4,
    // while the last metre opens a new entry.
    grindNote(slide, slide.s - metres);
  }
  const figure = grindFigure(slide);
  // Adds 8 m to the last entry of the slide; the figure still shows 1 there, because it holds
  // copies.
  grindNote(slide, 0);
  expect(figure).toMatchObject({
    m: 8,
    appuis: [
      { type: 0, m: 3 },
      { type: 1, m: 4 },
      { type: 0, m: 1 },
    ],
  });
  expect(nomFigures(figure)).toBe('GRIND + NOSE GRIND');
});
