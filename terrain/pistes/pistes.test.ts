/*
 * Checks the piste rules from single numbers up to whole grids. Pure helpers for widths, bands and
 * trace records come first, then the painted grids, which `pistesPose` or `pgConstruit` fills and
 * `surDamee`, `dameeAt` and `surPiste` read back. Those grids are module state, so a test that
 * lays pistes must leave none behind. The last group measures how wide a piste may be on made-up
 * ground, with heights given by a function.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { demiPossible, demiSure, largeursSures } from '../../atelier/largeur';
import { pousseHorsPisteGrille } from './degagement';
import {
  demiBande,
  largDepuisDemiBande,
  largPt,
  largSeg,
  pisteBalisee,
  poseMetaPiste,
  type TracePiste,
} from './pistes';
import {
  contextePistes,
  dameeAt,
  loinDePiste,
  pgConstruit,
  pistesPose,
  surDamee,
  surPiste,
} from './pistes-grille';

// Only a positive finite number counts as a width, so zero, a negative and a string all fall back
// to 44. The 0.5 passes because `largPt` does not apply `PISTE_LARG_MIN`.
test.each([
  [[0, 0], 44],
  [[0, 0, 0], 44],
  [[0, 0, -5], 44],
  [[0, 0, '20'], 44],
  [[0, 0, 0.5], 0.5],
])('width of %j is %d', (point, largeur) => {
  expect(largPt(point as never)).toBe(largeur);
});

test('a band can be turned back into its width', () => {
  // The inverse has two branches that meet at 32 m: width 20 gives 10 + 10 = 20 and comes back as
  // is, while 44 gives 22 + 16 = 38 and comes back as 2 × (38 − 16).
  for (let w = 4; w <= 160; w += 4) expect(largDepuisDemiBande(demiBande(w))).toBe(w);
  expect([demiBande(19), demiBande(44), demiBande(88)]).toEqual([19, 38, 60]);
  // A share of 2 is clamped to 1, so the width stops at that of the far point instead of running
  // on to 60.
  expect(largSeg([0, 0, 20], [9, 0, 40], 2)).toBe(40);
});

test('a name stands on the first point alone, and a colour that is none marks nothing', () => {
  const trace = [
    [0, 0],
    [5, 0, 20, { nom: 'Vieux', couleur: 'noir' }],
  ] as TracePiste;
  // The first point has no width, so 44 is written to keep the record in fourth place.
  poseMetaPiste(trace, { nom: 'La Renarde', couleur: 'mauve' });
  expect(trace).toEqual([
    [0, 0, 44, { nom: 'La Renarde', couleur: '' }],
    [5, 0, 20],
  ]);
  expect(pisteBalisee(trace)).toBe(false);
});

/** Straight along x, on a row of grid corners. */
const droite = (w: number, z = 0): TracePiste => [
  [-1000, z, w],
  [1000, z, w],
];
/**
 * Metres from the middle to a map share, for a play square 5000 m wide.
 */
const u = (m: number): number => m / 5000 + 0.5;

describe('groomed and cleared ground', () => {
  // A grid left standing would also make `pgConstruit` return before it reads anything.
  afterEach(() => pistesPose(null));

  test('without pistes all snow is powder, and nothing is in the way', () => {
    expect([dameeAt(0.5, 0.5), surDamee(0.5, 0.5), surPiste(0.5, 0.5)]).toEqual([0, false, false]);
    expect([loinDePiste(0.5, 0.5, 250), contextePistes()]).toEqual([true, null]);
  });

  test('grooming fades over 3 m inside the edge; a narrow piste is never fully groomed', () => {
    // Corners lie 4.88 m apart: the fourth is 19.53 m from the axis.
    pistesPose([droite(44)]);
    // Reads mid-cell so that rounding can't pick a neighbour; the value was painted from the
    // distance at the cell's corner.
    const rangs = [0, 1, 2, 3, 4, 5].map((k) => dameeAt(0.5, 0.5 + (k + 0.5) / 1024));
    expect(rangs).toEqual([1, 1, 1, 1, expect.closeTo(2.47 / 3, 2), 0]);
    pistesPose([droite(4), droite(44, 2000)]);
    // On the axis of a 4 m piste the edge is 2 m away, hence 2/3; the wide piste 2000 m off lends
    // it nothing.
    expect(dameeAt(0.5, 0.5001)).toBeCloseTo(2 / 3, 2);
  });

  test.each([
    [19, 1],
    [44, 3],
    [88, 5],
  ])('beside a piste %d m wide, decor keeps off %d cells', (w, cases) => {
    pistesPose([droite(w)]);
    // Cells are 9.77 m here, and row 0 holds the axis, so the first free row is one past the count
    // kept off.
    const libre = [0, 1, 2, 3, 4, 5, 6].findIndex((k) => !surPiste(0.5, 0.5 + (k + 0.5) / 512));
    expect(libre).toBe(cases + 1);
    expect(loinDePiste(0.5, 0.5 + (cases + 1.5) / 512, 0)).toBe(true);
    // Reach is rounded up to whole cells: 5 m becomes one cell and touches the band, while 0 m
    // reads the point's own cell alone.
    expect(loinDePiste(0.5, 0.5 + (cases + 1.5) / 512, 5)).toBe(false);
  });

  test('what is pushed off a piste goes a little beyond its edge, always to the same spot', () => {
    pistesPose([droite(44)]);
    const pousse = (x: number) => contextePistes()!.pousseHorsPiste(u(x), u(12))!;
    const places = [0, 40, 80, 120, 160].map((x) => (pousse(x).v - 0.5) * 5000);
    for (const z of places) expect(Math.abs(z)).toBeGreaterThan(30);
    // The distance varies along the piste, yet the same point must give the same spot each time.
    expect(new Set(places.map(Math.round)).size).toBeGreaterThan(2);
    expect(pousse(0)).toEqual(pousse(0));
    expect(contextePistes()!.pousseHorsPiste(0.5, 0.6)).toBeNull();
    // A map that is all piste has no room.
    expect(pousseHorsPisteGrille(new Uint8Array(512 * 512).fill(1), 0.5, 0.5, 5000)).toBeNull();
  });

  test('a file that can not be read leaves powder and a warning; odd traces are left out', async () => {
    const plainte = vi.spyOn(console, 'warn').mockReturnValue();
    vi.spyOn(console, 'log').mockReturnValue();
    const recu = vi.spyOn(globalThis, 'fetch');
    // Status 200 passes the `ok` check, so the failure comes from parsing the body. It clears the
    // stored promise, which lets the second call fetch again.
    recu.mockResolvedValueOnce(new Response('<html>', { status: 200 }));
    await pgConstruit();
    expect([plainte.mock.calls.length, surDamee(0.5, 0.5)]).toEqual([1, false]);
    recu.mockResolvedValueOnce(Response.json([[], [['a', 2]], 7, droite(44)]));
    await pgConstruit();
    expect(surDamee(0.5, 0.5001)).toBe(true);
    vi.restoreAllMocks();
  });
});

describe('safe widths', () => {
  let sol = (_x: number, _z: number): number => 0;
  // Looks up `sol` at each call, so a test can swap the ground by assigning it.
  const H = (a: number, b: number): number => sol((a - 0.5) * 5000, (b - 0.5) * 5000);
  const piste: TracePiste = Array.from({ length: 21 }, (_, k) => [12 * k, 0]);
  beforeEach(() => {
    sol = (_x, z) => 0.2 * z;
  });

  test('an even slope gets the greatest width, rock beside the axis the smallest', () => {
    expect(largeursSures(H, 5000, [piste], 0, 0, 20, () => false)).toEqual(Array(21).fill(88));
    // Leaves under 2 m free on either side, yet the result stays at the minimum of 19 and doesn't
    // drop to zero.
    const roche = (_x: number, z: number): boolean => Math.abs(z) >= 2;
    expect(largeursSures(H, 5000, [piste], 0, 0, 20, roche)).toEqual(Array(21).fill(19));
    expect(largeursSures(H, 5000, [piste], 3, 0, 20, roche)).toEqual([]);
  });

  test('a piste stops short of a drop, and narrows smoothly toward it', () => {
    // The ground falls away on one side only, 40 m from the axis, and just for the points at x =
    // 108 to 144.
    sol = (x, z) => (x > 100 && x < 150 && z > 40 ? -0.9 * (z - 40) : 0);
    const l = largeursSures(H, 5000, [piste], 0, 0, 20, null, { lissage: 30 });
    expect(Math.min(...l)).toBeLessThan(28);
    expect(Math.max(...l)).toBeGreaterThan(60);
    // 40 m to the edge, 18 m of them kept.
    expect(
      demiSure(H, 5000, 120, 0, 0, 1, 60, () => false, { gain: 9, sur: 14, marge: 18 }),
    ).toBeCloseTo(21, -1);
    expect(demiPossible(H, 5000, 120, 0, 0, 1, 60)).toBe(40);
  });

  test('bands that touch share the greater width', () => {
    const voisine: TracePiste = piste.map(([x]) => [x, 50, 60]);
    const r = { max: 80, min: 19, lissage: 0, comble: false };
    sol = (_x, z) => (z < -36 ? z + 36 : 0);
    const seule = largeursSures(H, 5000, [piste], 0, 0, 20, null, r);
    const deux = largeursSures(H, 5000, [piste, voisine], 0, 0, 20, null, r);
    // The drop on the far side limits the width, and a neighbour 50 m away neither widens nor
    // narrows it.
    expect(deux).toEqual(seule);
    sol = () => 0;
    const etroite = { ...r, max: 60 };
    // Half widths of 30 and 30 overlap across the 50 m between the axes, and the piste still keeps
    // its full 60.
    expect(largeursSures(H, 5000, [piste, voisine], 0, 0, 20, null, etroite)[10]).toBe(60);
  });
});
