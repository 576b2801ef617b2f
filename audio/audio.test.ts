/*
 * Checks the sound rules as plain numbers: shelter, wind, calls, shouts, edge timbre, limiter and
 * loop volumes go in as values and come out as gains, frequencies or yes and no. Only the edge and
 * the rail need an audio graph, and they get a fake context whose nodes record their settings. The
 * edge keeps its graph and its last load at module level, so its tests share one graph and reset
 * it between rides, while each rail test builds its own.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import { abriDetail, abriNorm, type Hauteur } from './abri';
import { volumeFeu, volumeGlace } from './boucles';
import {
  CS,
  carveSonCoupe,
  carveSonFrame,
  carveSonInstalle,
  chargeCarre,
  type TimbreCarve,
  timbreCarve,
} from './carve-son';
import { niveauBorne } from './noeuds';
import { creeSonSlide } from './slide-son';
import { morsureDose } from './sons-luge';
import {
  chancesDeCri,
  criDeLoin,
  NUIT_BETES,
  reglages as vent,
  ventCoupure,
  ventEntendu,
  ventSiffle,
} from './vent-nuit';
import { doitJouerWouhou } from './wouhou';

interface FauxNoeud {
  joue: boolean;
  gain: { value: number };
}

/** An audio context whose nodes accept everything and remember what they were set to. */
function fauxContexte(): { ctx: BaseAudioContext; noeuds: FauxNoeud[] } {
  const noeuds: FauxNoeud[] = [];
  const param = () => ({
    value: 0,
    cancelScheduledValues() {},
    setValueAtTime() {},
    linearRampToValueAtTime() {},
  });
  // One node shape serves every factory, since each caller touches only the parameters it needs.
  // Each node is also kept in the list, where `joue` tells which sources run at that moment.
  const cree = () => {
    const noeud = {
      joue: false,
      gain: param(),
      frequency: param(),
      Q: param(),
      pan: param(),
      connect: (vers: unknown) => vers,
      disconnect() {},
      start: () => void (noeud.joue = true),
      stop: () => void (noeud.joue = false),
    };
    noeuds.push(noeud);
    return noeud;
  };
  const ctx = {
    sampleRate: 100,
    currentTime: 0,
    destination: {},
    createBuffer: () => ({ getChannelData: () => [] }),
    createBufferSource: cree,
    createGain: cree,
    createBiquadFilter: cree,
    createOscillator: cree,
    createStereoPanner: cree,
  };
  return { ctx: ctx as unknown as BaseAudioContext, noeuds };
}

describe('shelter', () => {
  // Turns a map coordinate back into metres from the middle of a world 5000 m wide, so the heights
  // below can be written as slopes.
  const x = (u: number) => (u - 0.5) * 5000;
  // The slope closes one side fully and its two neighbours to 0.71: the mean is 2.41 / 8 = 0.30,
  // and (0.30 - 0.06) / 0.36 gives 0.67. The gully has two full sides and four at 0.71, a mean of
  // 0.60, which is clamped to 1. Heights that are NaN are skipped and count as open.
  test.each<[string, Hauteur, number, number]>([
    ['flat ground', () => 100, 0, 0],
    ['a summit', (u, v) => -Math.hypot(x(u), x(v)), 0, 0],
    ['a hollow', (u, v) => Math.hypot(x(u), x(v)), 1, 8],
    ['a slope of 0.45 along x', (u) => 0.45 * x(u), 0.67, 3],
    ['a gully along z', (u) => 0.45 * Math.abs(x(u)), 1, 6],
    ['beyond the known ground', () => Number.NaN, 0, 0],
  ])('%s', (_nom, hauteur, abri, cotes) => {
    expect(abriNorm(hauteur, 0, 0, 5000)).toBeCloseTo(abri, 1);
    expect(abriDetail(hauteur, 0, 0, 5000).cotes_masques).toBe(cotes);
  });
});

test('wind: bright and whistling on a ridge, dull in a hollow', () => {
  // The cut-off climbs by ratio, not by difference: 520 × (15000 / 520) ** 0.53 is 3089, where a
  // straight line would give about 8194.
  expect([0, 0.53, 1].map((ouvert) => Math.round(ventCoupure(ouvert)))).toEqual([
    520, 3089, 15_000,
  ]);
  expect(ventSiffle(1, 1)).toBe(7.5);
  // A proportional whistle would give 3.75 here; the bound asks for about a quarter of the full
  // 7.5.
  expect(ventSiffle(0.5, 1)).toBeLessThan(1.9);
  expect(ventSiffle(1, 0)).toBe(0);
});

test('a hollow dulls the wind of a fast ride and never silences it', () => {
  const vite = 1 + vent.SPEED_WIND_VOL;
  // The ride sets a floor and isn't added: 0.8 stays 0.8 at full speed.
  expect([ventEntendu(0, 1), ventEntendu(0, vite), ventEntendu(0.8, vite)]).toEqual([0, 0.45, 0.8]);
});

describe('calls of the night', () => {
  // Shares of the total, so that only the ratio of the weights counts. The default -1 finds no
  // animal and stands for no earlier call.
  const parts = (r: number, dernier = -1) => {
    const chances = chancesDeCri(r, false, NUIT_BETES[dernier] ?? null);
    const total = chances.reduce((a, b) => a + b);
    return chances.map((c) => Number((c / total).toFixed(3)));
  };
  test('wolves at the summit, bells and dogs at the village, nobody twice in a row', () => {
    expect(parts(0)).toEqual([0.185, 0.169, 0.508, 0.137]);
    expect(parts(1)).toEqual([0.116, 0.404, 0.103, 0.377]);
    // The last caller becomes rare but not impossible: its share falls from 0.377 to 0.083, as if
    // its weight were cut to 0.15.
    expect(parts(1, 3)[3]).toBeCloseTo(0.083, 3);
    expect(parts(0.67)).toEqual([0.25, 0.25, 0.25, 0.25]);
  });
  test('far calls are weaker, duller and echo more', () => {
    expect(criDeLoin(0.55, 60)).toEqual({
      volume: expect.closeTo(0.447, 3),
      cutoff: 9000,
      reverb: 0.2,
    });
    // This call starts out more than twice as loud as the one before, yet arrives at less than a
    // quarter of its volume.
    const loup = criDeLoin(1.25, 3000);
    expect([loup.volume, Math.round(loup.cutoff), loup.reverb]).toEqual([
      expect.closeTo(0.1, 2),
      499,
      0.88,
    ]);
  });
});

test('a shout: once, at the top of a jump of 7 m', () => {
  const cri = (hauteur: number, vy: number, joue = false, airborne = true, started = true) =>
    doitJouerWouhou(started, airborne, hauteur, vy, true, joue);
  expect([cri(6.9, 0), cri(7, 0.3), cri(7, -0.1), cri(12, 0, true)]).toEqual([
    false,
    false,
    true,
    false,
  ]);
  expect([cri(9, 0, false, false), cri(9, 0, false, true, false)]).toEqual([false, false]);
  // With the fifth argument false, a sled that still rises at 0.5 may shout; with true, 0.3 was
  // already too much.
  expect(doitJouerWouhou(true, true, 7, 0.5, false, false)).toBe(true);
});

describe('edge', () => {
  const timbre = (lean: number, v: number, skid = 0, damee = 0) => {
    const t = {} as TimbreCarve;
    timbreCarve(t, chargeCarre(lean, 0.72), v, skid, damee);
    return t;
  };
  test('silent straight on, louder with load and speed, higher with speed and on hard snow', () => {
    expect(timbre(0, 30).volume).toBe(0);
    // tan(0.05) is 0.050, under the threshold of 0.06 g, so the load is exactly 0 and so is the
    // volume.
    expect(timbre(0.05, 30).volume).toBe(0);
    expect(timbre(-0.72, 22).volume).toBeCloseTo(0.26, 3);
    expect(timbre(0.72, 11).volume).toBeCloseTo(0.113, 3);
    // 900 + 130 × 8 = 1940 and 900 + 130 × 28 = 4540; on groomed snow 4800 × 1.35 = 6480 is held
    // at 6200.
    expect([timbre(0.7, 8).hz, timbre(0.7, 28).hz, timbre(0.7, 30, 0, 1).hz]).toEqual([
      1940, 4540, 6200,
    ]);
  });
  test('a clean carve is a thin whistle, a skid a broad scrape', () => {
    expect(timbre(0.72, 22)).toMatchObject({ q: 8, carre: 1, racle: 0, broutement: 0.55 });
    expect(timbre(0.72, 22, 1)).toMatchObject({ q: 0.9, racle: 0.95, broutement: 0.12 });
  });

  const { ctx } = fauxContexte();
  /** Bites while the lean goes through these values, one per step of 1/60 s. */
  const morsures = (leans: number[], actif = true, v = 15) =>
    leans.filter((lean) => {
      // The filter is used for its side effect: each lean advances the edge by one image, so their
      // order matters.
      const e = { v, lean, leanMax: 0.72, skid: 0, damee: 0, steer: 0, actif };
      return carveSonFrame(e, 1 / 60).mord;
    }).length;
  const monte = (pas: number) => Array.from({ length: 60 }, (_, i) => Math.min(0.72, i * pas));
  afterEach(carveSonCoupe);

  test('bites once when a turn begins, never in a slow one, in the air or nearly at rest', () => {
    // Without a graph carveSonFrame never bites, and the zeros below would prove nothing. The
    // graph stays for the rest of the module's life, hence the false on the third call.
    expect(carveSonInstalle(ctx, null)).toBe(false);
    expect(carveSonInstalle(ctx, ctx.destination)).toBe(true);
    expect(carveSonInstalle(ctx, ctx.destination)).toBe(false);
    // The load passes 0.45 at the tenth step, rising by about 4.4 per second. The lean reaches its
    // maximum six steps later, within the pause of 0.28 s, and a held load no longer rises.
    expect(morsures(monte(0.05))).toBe(1);
    carveSonCoupe();
    // The load passes the threshold here too, but rises by about 1.1 per second at most, under the
    // 1.3 needed.
    expect(morsures(monte(0.01))).toBe(0);
    carveSonCoupe();
    expect(morsures(monte(0.05), false)).toBe(0);
    carveSonCoupe();
    // 3 / 22 is 0.14, below the 0.15 of full speed that a bite needs.
    expect(morsures(monte(0.05), true, 3)).toBe(0);
  });

  test('a bite is louder and higher with speed', () => {
    expect(morsureDose(1, 1)).toEqual({ gain: CS.ATT_VOL, rate: 1.3 });
    const { gain, rate } = morsureDose(0.35 + 0.65 * 0.45, 0.5);
    expect([gain, rate]).toEqual([expect.closeTo(0.18, 2), expect.closeTo(1.08, 5)]);
    expect(morsureDose(0.45).gain).toBeCloseTo(0.1155, 5);
  });
});

test('what is loud together is bent, never cut', () => {
  expect([0, 0.5, -0.75].map(niveauBorne)).toEqual([0, 0.5, -0.75]);
  const forts = [0.76, 1, 1.3, 1.7].map(niveauBorne);
  // toSorted gives a copy; sorting in place would compare the array with itself.
  expect(forts).toEqual(forts.toSorted((a, b) => a - b));
  expect(forts[3]).toBeLessThan(0.99);
  expect(niveauBorne(-1.3)).toBe(-forts[2]);
});

test('ice is heard from its edge on, a fire up to 34 m', () => {
  expect([0.05, 0.15, 0.3, 1].map(volumeGlace)).toEqual([0, 0.275, 0.55, 0.55]);
  // At 0 m the division gives Infinity, which the minimum turns into full volume.
  expect([0, 3.5].map(volumeFeu)).toEqual([0.9, 0.9]);
  expect(volumeFeu(7)).toBeCloseTo(0.45, 5);
  // Distance alone would leave 0.9 × 3.5 / 33.5 = 0.094; the fade that starts at 17 m takes the
  // rest.
  expect(volumeFeu(33.5)).toBeLessThan(0.001);
  expect(volumeFeu(34)).toBe(0);
});

describe('rail', () => {
  const monte = () => {
    const { ctx, noeuds } = fauxContexte();
    // Replaced by the promise's own resolver when the rail asks for its file, so the test decides
    // when the file arrives.
    let arrive = (_son: AudioBuffer): void => {};
    const signale = vi.fn();
    const rail = creeSonSlide({
      audioCtx: () => ctx,
      sortie: () => null,
      loadBuf: () => new Promise((suite) => (arrive = suite)),
      signale,
    });
    const livre = async () => {
      arrive({ duration: 3 } as AudioBuffer);
      await rail.charge();
    };
    return { rail, livre, signale, joues: () => noeuds.filter((n) => n.joue).length };
  };

  test('a rail taken before its file has come is heard as soon as it is there, once', async () => {
    const { rail, livre, joues } = monte();
    rail.debut(0);
    // railSonNiveau calls debut at each step on the rail, so a repeat must not add a second
    // source.
    rail.debut(0);
    expect(joues()).toBe(0);
    await livre();
    expect([joues(), rail.etat().volume]).toEqual([1, 0.125]);
    rail.niveau(2);
    expect(rail.etat()).toMatchObject({ lecture: true, boucle: true, volume: 0.5, duree: 3 });
    rail.fin();
    rail.fin();
    expect([joues(), rail.etat().lecture]).toEqual([0, false]);
  });

  test('a rail left before that stays silent', async () => {
    const { rail, livre, joues, signale } = monte();
    rail.debut(0.5);
    rail.fin();
    await livre();
    expect(joues()).toBe(0);
    // Leaving early is no failure, so nothing is reported.
    expect(signale).not.toHaveBeenCalled();
  });
});
