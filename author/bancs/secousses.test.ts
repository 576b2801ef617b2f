/*
 * Checks the jolt measures on heights and lines known in advance. `roule` fills the ring in `vecu`
 * image by image, under a clock moved by hand, and `bondsVecu` reads it back. Made-up lines go
 * through `rejoue` and `troncons` without touching that ring.
 */
import { beforeEach, expect, test, vi } from 'vitest';

vi.mock('../../terrain/dessin/sol-dessine', () => ({ hDessine: () => 0 }));

import { etatJeu } from '../../etat/etat-jeu';
import { lugeEcrite } from '../../etat/etat-luge';
import { BONDS_N, bondsNote, vecu } from './journal-luge';
import { bondsVecu, coucheDe, rejoue, troncons } from './secousses';

let t = 0;
vi.spyOn(performance, 'now').mockImplementation(() => t);

/** Shows the sled for `n` images; at the last but one it stands `bosse` metres higher. */
function roule(n: number, bosse = 0, ms = 1000 / 60): void {
  for (let i = 0; i < n; i++) {
    t += ms;
    bondsNote(i === n - 2 ? bosse : 0);
  }
}

// Rewinding the index is enough: old heights stay in the ring, but are not read while `bondsPlein`
// is false.
beforeEach(() => {
  Object.assign(vecu, { bondsI: 0, bondsPlein: false });
  Object.assign(etatJeu, { playing: true, paused: false });
  Object.assign(lugeEcrite, { rx: 0.5, rz: 0.6 });
});

// Heights of 0, 0, 5, 0, 0 cm give jolts of 5, 10 and 5 cm. Below 30 images the answer is null; 30
// images make 28 triples.
test('a bump of 5 cm is felt three times, and told with its place', () => {
  roule(29, 0.05);
  expect(bondsVecu()).toBeNull();
  roule(1);
  expect(bondsVecu()).toMatchObject({ images: 28, pire_cm: 10, pire_ou: 'K13 (r=0.20)', gros: 3 });
});

test('neither a hiccup of the machine nor a pause is a jolt', () => {
  roule(40);
  t += 121;
  roule(1);
  // The clock has not moved since the last image, and a pair 0 ms apart is refused too.
  bondsNote(0.5);
  // The heights around the hiccup belong to no triple.
  expect(bondsVecu()!.images).toBe(38);
  etatJeu.paused = true;
  roule(9, 1);
  expect(vecu.bondsI).toBe(42);
});

test('a sled that was set down elsewhere has not jolted', () => {
  roule(40);
  lugeEcrite.rz = 0.5;
  t += 16;
  // Each stretch of 40 images gives 38 triples; those spanning the move are dropped, so the 80 m
  // step doesn't count.
  for (let i = 0; i < 40; i++, t += 16) bondsNote(80);
  expect(bondsVecu()).toMatchObject({ images: 76, pire_cm: 0 });
});

test('the last minute is read in its order once the ring is full', () => {
  // The bump is in the last image but one, so only two triples hold it: 5 and 10 cm.
  roule(BONDS_N + 100, 0.05);
  expect(bondsVecu()).toMatchObject({ images: BONDS_N - 2, gros: 2, pire_cm: 10 });
});

/** A straight line of `n` points, 4 m apart. */
const ligne = (n: number, pas: number, duree: number) => ({
  quand: 0,
  pas,
  pts: Array.from({ length: n }, (_, k) => [4 * k, 0, (duree * k) / (n - 1)].slice(0, pas)).flat(),
});

test.each([
  ['timed', ligne(101, 3, 20), 20, true],
  ['of a free ride, at 25 m/s', ligne(101, 3, 0), 16, false],
  ['without times, at two points a second', ligne(101, 2, 0), 50, true],
])('a line %s is ridden again from end to end', (_nom, l, duree, chrono) => {
  const r = rejoue(l);
  expect(r).toMatchObject({ chrono, metres: 400, duree });
  expect(r.lieux).toHaveLength(60 * duree);
  const x = r.lieux.map(({ u }) => (u - 0.5) * 5000);
  expect(x[0]).toBeCloseTo(0);
  expect(x.at(-1)).toBeCloseTo(400 - 400 / 60 / duree, 0);
  const pas = x.slice(1).map((v, i) => v - x[i]);
  // The curve's pace is uneven at both ends, where the border point is repeated; hence the margin
  // of 1.3.
  expect(Math.max(...pas)).toBeLessThan((1.3 * 400) / 60 / duree);
});

test('a line of a few metres isn’t', () => {
  // 0.9 s is too short to count as timed, so the 240 m are ridden at 25 m/s.
  expect(rejoue(ligne(61, 3, 0.9)).lieux).not.toHaveLength(0);
  expect(rejoue({ quand: 0, pas: 3, pts: Array(300).fill(0) }).lieux).toHaveLength(0);
});

test('a line breaks where the sled was set down elsewhere', () => {
  const { pts } = ligne(70, 3, 14);
  const ailleurs = pts.map((m, i) => (i % 3 === 1 ? m + 300 : m));
  const parties = troncons({ quand: 0, pas: 3, pts: [...pts, ...ailleurs] });
  expect(parties.map((partie) => partie.pts)).toEqual([pts, ailleurs]);
});

// 3.1 fits two ranges, and the one tested first wins; 6.5 falls between two.
test.each([
  [0, 'aucune cassure'],
  [3.1, 'ancien format'],
  [9, 'MAILLAGE'],
  [6.5, 'inconnu (6.50 m'],
])('breaks %d m apart come from: %s', (g, dit) => {
  expect(coucheDe(g)).toContain(dit);
});
