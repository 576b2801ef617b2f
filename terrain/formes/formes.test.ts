/*
 * Checks the terrain layers against worked heights and known placements, so a change to a
 * constant, a seed or the order of the draws shows up here. Points are mostly given as an angle
 * and a radius around the summit, then turned into map coordinates for the layer under test. The
 * waves and rests are drawn when their module loads, but the landforms must be generated before
 * they are read. The pumptrack keeps the last height function handed to it.
 */
import { beforeAll, describe, expect, test } from 'vitest';
import {
  plaquesDeTorrents,
  rochesDeRive,
  tracerTorrents,
  versantTorrent,
} from '../hors-jeu/torrent';
import { pumptrackCalage, pumptrackInjecte, pumptrackPoint, pumptrackSur } from './pumptrack';
import { fnBossesAt, reliefFinAt } from './relief-fin';
import { FEATURES, featProfile, featuresField, genFeatures, TABLE } from './terrain-features';
import { BREATHERS, breatherField, CROSS_CLIFFS, crossCliffField } from './vagues-axes';
import { ARRIVEES, corridorFactor, inForestBand, POST_AXES } from './versants';

/**
 * Inverse of the layers' `r = 2 * hypot(u - 0.5, v - 0.5)`: radius 1 is half a map from the
 * summit, so angle 0 and radius 0.6 give (0.8, 0.5).
 */
const point = (ang: number, r: number): [number, number] => [
  0.5 + (Math.cos(ang) * r) / 2,
  0.5 + (Math.sin(ang) * r) / 2,
];

describe('slopes', () => {
  test('the corridor is 1 on each axis and falls to 0 beside it', () => {
    for (const a of POST_AXES) {
      expect(corridorFactor(...point(a, 0.6))).toBeCloseTo(1, 9);
      expect(corridorFactor(...point(a - 0.035, 0.6))).toBeCloseTo(0.5, 6);
      expect(corridorFactor(...point(a + Math.PI / 4, 0.6))).toBe(0);
    }
    // About 64 m from the summit on the same diagonal that gives 0 at radius 0.6: the corridors
    // merge here.
    expect(corridorFactor(0.509, 0.509)).toBe(1);
  });

  test.each([
    [Math.PI / 2, 0.49, true],
    [Math.PI / 2, 0.15, false],
    [-Math.PI / 2, 0.15, true],
    [Math.PI / 2 + 0.2, 0.49, false],
    [-Math.PI + 0.01, 0.49, true],
    [0, 0.6, false],
  ])('forest at angle %f, radius %f: %s', (ang, r, dedans) => {
    expect(inForestBand(ang, r)).toBe(dedans);
  });

  test('arrivals stand behind the foot, in the order of the records', () => {
    expect(
      ARRIVEES.map((a) => [a.name, Math.round(a.wx * 2) / 2, Math.round(a.wz * 2) / 2]),
    ).toEqual([
      ['Zuvuriz', 0, 2512.5],
      ['Davoriz', 0, -2512.5],
      ['Vodar', -2512.5, 0],
      ['Vodivi', 2512.5, 0],
    ]);
  });
});

describe('landforms', () => {
  beforeAll(genFeatures);

  test('the seed places the 96 known landforms, however often it is asked', () => {
    // The copy is needed because `genFeatures` empties and refills this same array; a plain
    // reference would be compared with itself.
    const avant = structuredClone(FEATURES);
    genFeatures();
    expect(FEATURES).toEqual(avant);
    expect([0, 1, 2].map((t) => FEATURES.filter((f) => f.type === t).length)).toEqual([37, 36, 23]);
    // The cosine spares any care for the seam at ±π. The counts add up to 96, so no landform lies
    // more than about 26° from its axis.
    const parAxe = POST_AXES.map((a) => FEATURES.filter((f) => Math.cos(f.ang - a) > 0.9).length);
    expect(parAxe).toEqual([22, 23, 26, 25]);
    expect(FEATURES[0]).toMatchObject({ type: 2, id: 1 });
    expect(FEATURES[0].h).toBeCloseTo(5.98, 2);
  });

  test('a tabletop has a level deck and a foot at each end', () => {
    const h = 4;
    const f = { ...FEATURES[0], type: TABLE, h, Lup: 10.4, Ltab: 7.2, Ldown: 16.8, tilt: 0.28169 };
    // The deck climbs 0.28169 × 7.2 = 2.03 m to offset the cone's fall, hence (4 + 2.03) / 4 =
    // 1.507 at its lower edge and half of that midway down the landing.
    const lus = [-10.4, -5.2, -1.6, 0, 7.2, 15.6, 24].map((a) => featProfile(f, a));
    [0, 0.25, 0.716, 1, 1.507, 0.7535, 0].forEach((v, i) => {
      expect(lus[i]).toBeCloseTo(v, 3);
    });
  });

  test('no roller survives under a landform, and none is touched away from them', () => {
    const f = FEATURES[40];
    expect(featuresField(f.cx / 5000 + 0.5, f.cz / 5000 + 0.5).mask).toBe(0);
    expect(featuresField(...point(Math.PI / 4, 0.5))).toEqual({ h: 0, mask: 1 });
  });
});

describe('waves and rests', () => {
  test('the seeds place the known ones', () => {
    // Listed by axis, then in order of drawing, not by radius. Rejected tries use up draws too, so
    // a changed limit can move every later wave.
    expect(CROSS_CLIFFS.map((c) => c.r.toFixed(4)).join(' ')).toBe(
      '0.6278 0.3093 0.5566 0.6368 0.2778 0.5314 0.6310 0.7353 0.2708 0.4808 0.3328 0.5587',
    );
    expect(CROSS_CLIFFS[0].h).toBeCloseTo(4.4898, 4);
    expect(CROSS_CLIFFS[0].seed).toBeCloseTo(19.37, 2);
    expect(BREATHERS.map((b) => b.r.toFixed(5))).toEqual([
      '0.64861',
      '0.68670',
      '0.77759',
      '0.63088',
    ]);
  });

  test('a rest is a rise, a flat and a wall', () => {
    const { r } = BREATHERS[0];
    // Metres past the start of the rise. The flat gains 0.28169 per metre: 3 + 0.28169 × 55 =
    // 18.49 at 82 m, and the wall has lost half of it at 117 m.
    const a = [0, 27, 54.5, 82, 117, 152].map((m) =>
      breatherField(...point(POST_AXES[0], r + m / 2500)),
    );
    [0, 3, 10.75, 18.49, 9.25, 0].forEach((v, i) => {
      expect(a[i]).toBeCloseTo(v, 2);
    });
    expect(crossCliffField(...point(Math.PI / 4, 0.6))).toBe(0);
  });
});

test('fine relief leaves summit, arrivals and villages still', () => {
  for (const a of POST_AXES) {
    expect(reliefFinAt(...point(a + 0.7, 0.05), 5000)).toBeCloseTo(0, 9);
    expect(reliefFinAt(...point(a + 0.7, 0.99), 5000)).toBeCloseTo(0, 9);
    // The ring's own fade is fully open at this radius, so the 0 comes from the clearing around
    // the village.
    expect(fnBossesAt(...point(a, 1.005), 5000)).toBeCloseTo(0, 9);
  }
  expect(fnBossesAt(...point(0.8, 0.87), 5000)).toBe(0);
  // Guards against a relief that is 0 everywhere, which would pass the checks above.
  expect(Math.abs(reliefFinAt(...point(0.8, 0.5), 5000))).toBeGreaterThan(0.01);
});

describe('pumptrack', () => {
  /** Hilly ground, so that a layer that keeps a trace of it shows. */
  const sol = (u: number, v: number): number =>
    400 - 900 * Math.hypot(u - 0.5, v - 0.5) + Math.sin(u * 900) * 3;

  test('the run is level across and untouched ground stays untouched', () => {
    pumptrackInjecte(sol, 5000);
    const a = (t: number, s: number): number => {
      const p = pumptrackPoint(t);
      const u = (p.x + 0.927184 * s) / 5000 + 0.5;
      const v = (p.z + 0.374607 * s) / 5000 + 0.5;
      // Subtracts the bare ground only outside the run, where 0 then means untouched; on the run
      // the result is the height itself.
      return pumptrackSur(sol(u, v), u, v, 5000) - (Math.abs(s) > 20 || t < -20 ? sol(u, v) : 0);
    };
    expect(a(700, -9.9)).toBeCloseTo(a(700, 9.9), 3);
    // Just past the half-width of 10 m plus the 15 m fade.
    expect(a(700, 25.1)).toBe(0);
    expect(a(-30.1, 0)).toBe(0);
    expect(a(1385, 0)).toBeLessThan(a(0, 0) - 200);
  });

  test('a module sits on the chord of its ends', () => {
    const c = pumptrackCalage((d) => 10 - 0.25 * d, 21);
    expect(c.sA).toBeCloseTo(-0.25, 9);
    expect(c.mH).toBeCloseTo(10, 9);
    expect(c.demiH).toBeCloseTo(21 / Math.hypot(1, 0.25), 6);
    expect(c.sink).toBeCloseTo(0.15, 9);
  });
});

test('water runs from four hollows to the foot, and under pistes', () => {
  // A cone with four hollows, 18 m deep from 600 m outwards, each 0.1 rad short of a multiple of
  // π/2.
  const vallees = (u: number, v: number): number => {
    const a = Math.atan2(v - 0.5, u - 0.5);
    const R = Math.hypot(u - 0.5, v - 0.5) * 5000;
    return 700 - 0.28 * R - 18 * Math.cos(4 * (a + 0.1)) * Math.min(1, R / 600);
  };
  const ctx = { worldMeters: 5000, hauteurAt: vallees, surPiste: (u: number) => u > 0.5 };
  const cours = tracerTorrents(ctx);
  expect(new Set(cours.map((c) => versantTorrent(c.source.u, c.source.v))).size).toBe(4);
  for (const { points } of cours) {
    expect(points.at(-1)!.r).toBeGreaterThan(0.94);
    expect(points.at(-1)!.larg).toBeCloseTo(20, 0);
  }
  const plaques = plaquesDeTorrents(cours, ctx);
  expect(plaques.length).toBeGreaterThan(100);
  expect(plaques.every((p) => p.u <= 0.5)).toBe(true);
  expect(rochesDeRive(cours, 5000)).toEqual(rochesDeRive(tracerTorrents(ctx), 5000));
});
