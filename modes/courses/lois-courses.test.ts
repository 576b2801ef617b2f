// Laws of races: corridor, slalom, ghosts.
import { expect, test } from 'vitest';
import type { Course } from '../../etat/etat-descente';
import { diagnosticOriflammes, oriflammes } from './course';
import { couloirDe, reechantillonneCourse, sortieCourse } from './course-couloir';
import { placeAuTemps, rangProche, tempsAuRayon } from './fantome-ligne';
import {
  avanceSlalom,
  nouvelEtatSlalom,
  portesSlalomCourse,
  termineSlalom,
} from './slalom-courses';

const droite = (long: number): Course => ({
  depart: [0, 0],
  dirD: [0, 1],
  arrivee: [0, long],
  dirA: [0, 1],
  chemins: [
    [
      [0, 0],
      [0, long],
    ],
  ],
});

// The path of a single point is dropped, which leaves two pieces. A width of 8 counts as 12, so 6
// m to each side: x = 10 is 4 m out, and x = 48 is inside the second piece, 2 m from its axis.
test('a corridor measures to its nearest piece and is never narrower than 12 m', () => {
  const deux = {
    ...droite(100),
    largeur: 8,
    chemins: [
      ...droite(100).chemins!,
      [[50, 0]],
      [
        [50, 0],
        [50, 100],
      ],
    ] as Course['chemins'],
  };
  const couloir = couloirDe([], deux)!;
  expect(couloir.morceaux).toHaveLength(2);
  expect([5, 10, 25, 48, 60].map((x) => sortieCourse(couloir, x, 50))).toEqual([0, 4, 19, 0, 4]);
  expect(couloirDe([], { ...deux, chemins: [[[0, 0]]] })).toBeNull();
});

// An inverted stretch from 1 to 3 runs 3, 2, 1. A bare piste is cut to what lies between start and
// finish, here 0 to 100 m, and an unknown piste gives no corridor.
test('older races name stretches of pistes', () => {
  const piste: [number, number][] = [0, 1, 2, 3, 4].map((k) => [0, k * 50]);
  const { chemins: _, ...base } = droite(100);
  const de = (c: Partial<Course>) => couloirDe([piste], { ...base, ...c })?.morceaux;
  expect(de({ troncons: [{ piste: 0, i0: 1, i1: 3, inverse: true }] })).toEqual([
    [piste[3], piste[2], piste[1]],
  ]);
  expect(de({ piste: 0 })).toEqual([piste.slice(0, 3)]);
  expect(de({ piste: 7 })).toBeUndefined();
});

// The end is kept when 2 m remain after the last point, but left out when only 1 m does. The
// doubled point has no length and must not disturb the spacing.
test.each([
  [10, [0, 4, 8, 10]],
  [9, [0, 4, 8]],
])('a line of %i m with a point every 4 m', (long, attendu) => {
  const ligne: [number, number][] = [
    [0, 0],
    [3, 0],
    [3, 0],
    [long, 0],
  ];
  expect(reechantillonneCourse(ligne, 4).map(([x]) => x)).toEqual(attendu);
});

test('gates stand left and right in turn; a short race has none', () => {
  const portes = portesSlalomCourse(droite(1000));
  expect(portes.map((p) => p.distance)).toEqual([105, 265, 425, 585, 745, 905]);
  // Toward +z, left is +x.
  expect(portes.map((p) => p.x)).toEqual([4.3, -4.3, 4.3, -4.3, 4.3, -4.3]);
  expect(portesSlalomCourse(droite(518.8))).toHaveLength(3);
  expect(portesSlalomCourse(droite(518))).toHaveLength(0);
});

// The first three moves count nothing: two run uphill against the course, and the third leaps 70 m
// over the gate at 105. Passing 3 m beside its centre then succeeds; the second gate, at x = -4.3,
// is missed by 8.6 m. Finishing adds the four gates left, hence 1 + 4 missed.
test('gates count in order, however they are passed', () => {
  const portes = portesSlalomCourse(droite(1000));
  const etat = nouvelEtatSlalom();
  const va = (x: number, z0: number, z1: number) => avanceSlalom(etat, portes, x, z0, x, z1);
  expect(va(4.3, 270, 260)).toBeNull();
  expect(va(4.3, 100, 90)).toBeNull();
  expect(va(4.3, 60, 130)).toBeNull();
  expect(va(7.3, 100, 110)).toBe(true);
  expect(va(4.3, 260, 270)).toBe(false);
  expect(termineSlalom(etat, portes)).toBe(4);
  expect(etat).toMatchObject({ reussies: 1, ratees: 5 });
});

/** Out 100 m in 10 s, back 50 m in 5 s, out again. */
const VIRAGE = [0, 0, 0, 0, 100, 10, 0, 50, 15, 0, 150, 25];

// Times outside the run are held to its ends. At 12.5 s the sled is halfway back from 100 to 50 m,
// so it looks toward -z, a heading of pi.
test.each([
  [-1, 0, 0],
  [5, 50, 0],
  [12.5, 75, Math.PI],
  [99, 150, 0],
])('a ghost after %f s', (t, z, cap) => {
  const p = { x: 0, z: 0, cap: 0 };
  placeAuTemps(VIRAGE, t, p);
  expect(p).toEqual({ x: 0, z, cap });
});

// 60 m counts at 6 s, not on the way back at 14 s. 120 m falls on the last leg: 15 + 10 × 70 / 100
// = 22 s.
test('the record counts from the first time that it came so far', () => {
  expect([0, 60, 120, 151].map((r) => tempsAuRayon(VIRAGE, r))).toEqual([0, 6, 22, Number.NaN]);
});

// From point 0 the answer is 10, 5 m away, although 389 on the other leg is only 3 m away. In the
// last case the nearest point of the window is 155, at 930 m, so 170 m off: that exceeds 150 and
// the whole line is searched.
test('a rider in a hairpin is compared with his own leg of it', () => {
  const pts = Array.from({ length: 400 }, (_, k) =>
    k < 200 ? [0, 6 * k, k] : [8, 6 * (399 - k), k],
  ).flat();
  expect(rangProche(pts, 5, 60, 0, 150)).toBe(10);
  expect(rangProche(pts, 5, 60, 380, 150)).toBe(389);
  expect(rangProche(pts, 0, 1100, 5, 150)).toBe(183);
});

test('start flags that people placed are held against the gate', () => {
  const course = droite(1000);
  const poses = oriflammes(course).slice(0, 2);
  expect(poses.map(({ x, r }) => [x, r])).toEqual([
    [expect.closeTo(3.564), 0],
    [expect.closeTo(-3.564), Math.PI],
  ]);
  expect(diagnosticOriflammes([course], poses)).toMatchObject({
    verdict: '✅ toutes les oriflammes marquent leur départ',
  });
  // Moves the flag itself, so this stays in force below; 2 cm are enough to be reported.
  poses[0].x += 0.02;
  expect(diagnosticOriflammes([course], poses)).toMatchObject({
    courses: [{ pire_ecart_m: 0.02, etat: '⛔ repères à recaler' }],
  });
  expect(diagnosticOriflammes([course], [])).toMatchObject({ courses: [{ pire_ecart_m: null }] });
});
