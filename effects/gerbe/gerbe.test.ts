/*
 * Tests thrown snow from the runner's throw to the puffs in the ring, the landing and the rolling
 * clods, on a plane whose slope and moon horizon each test can set. A single engine, built once,
 * serves all tests, and each test starts from a sled put back to its first state and one update of
 * the spray. Tests then change the shared ride state, step time by hand and mostly compare the
 * engine's birth counter before and after. That counter runs on from test to test, so only
 * differences mean anything.
 */
import { Color, Vector3 } from 'three';
import { beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';

// A slope that falls by `pente` metres a metre toward +x.
const monde = vi.hoisted(() => ({ pente: 0, horizon: -1e9, lune: 1 }));
/**
 * The same plane as the mocked ground below, so that a test can work out the height it expects.
 */
const sol = (x: number): number => -monde.pente * x;
// Vitest lifts this call above the imports, which is why `monde` comes from `vi.hoisted`. Both
// functions read the slope at each call, so a test may tilt the ground after the engine is built.
// They describe one plane: at a slope of 0.5, u = 0.501 is x = 5 m and gives -2.5 m either way.
vi.mock('../../terrain/dessin/sol-dessine', () => ({
  hDessine: (u: number) => -monde.pente * (u - 0.5) * 5000,
  hDessineXZ: (x: number) => -monde.pente * x,
}));
vi.mock('../../render/ombres/horizon-lune', () => ({ horizonLune: () => monde.horizon }));

import { etatJeu } from '../../etat/etat-jeu';
import { lugeEcrite as luge, VITESSE_MS } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import {
  creeEtatGerbe,
  creeRepere,
  ejectionPrepare,
  vitesseEjection,
  vitesseMorceau,
} from './gerbe-ejection';
import { coteCarre, emetNeige, forceCarre, poudre } from './gerbe-emission';
import { buildSnowSpray, gerbe3, gerbeRaz, updateSnowSpray } from './gerbe-jeu';
import { debitPatin } from './gerbe-patin';
import { type GerbeV3, MORCEAU, NUAGE, POUDRE } from './gerbe-v3';
import {
  MB,
  mottesListe,
  mottesPourChaqueMarque,
  mottesSeme,
  updateMottesBlocs,
} from './mottes-blocs';
import { formeBloc } from './mottes-forme';
import { chocs, receptionNeige, reglages as reglagesReception } from './neige-atterrissage';
import { neigeDecollage, neigeLevre, neigeVolMaj } from './neige-decollage';
import { doseReceptionNeige, emetReceptionNeige, traversReception } from './reception-neige';

const PAS = 1 / 60;
/**
 * A copy made before any test touches the sled; `beforeEach` writes it back, so a flag such as
 * `airborne` cannot leak into the next test.
 */
const LUGE = { ...luge };
let gerbe: GerbeV3;

// `neigeVue` stands where the game chooses the snow's colour. It notes the share of moonlight it
// was asked for in `monde.lune`, where the test of the ridge's shade reads it.
beforeAll(() => {
  buildSnowSpray({
    habille: () => {},
    neigeVue: (lune) => new Color().setScalar((monde.lune = lune)),
  });
  gerbe = gerbe3()!;
});

// The sled and the rider are put back first; only then is the spray cleared and run for one image,
// so that it starts from the restored place and lean and not from where the last test ended.
beforeEach(() => {
  monde.pente = 0;
  Object.assign(luge, LUGE, { started: true, s: 25 / VITESSE_MS });
  Object.assign(etatJeu, { playing: true, paused: false });
  etatVue.rider.position.set(0, 0, 0);
  etatVue.RY = 0;
  gerbeRaz();
  updateSnowSpray(PAS);
});

/** A sled that slips sideways at 4 m/s on its edge while it rides toward +z at 20 m/s. */
const enVirage = { v: 20, lean: 0.62, hdg: -Math.asin(0.2), sink: 0.12 };

describe('a runner', () => {
  test('throws snow out of the turn, upward and along', () => {
    const st = { ...creeEtatGerbe(), ...enVirage };
    const e = ejectionPrepare(st, 1, creeRepere());
    const v = new Vector3();
    vitesseEjection(e, 0.72, 1, v);
    // Takes off what the sled carries along, which leaves the throw itself to measure. The carried
    // part is G3.CARRY of the speed: 0.34 × 20 = 6.8 m/s, as checked below.
    v.z -= e.cz;
    // Heading to the right of its way, the sled slips to its left, which is +x.
    expect(Math.hypot(v.x, v.z)).toBeCloseTo(5.71, 1);
    expect(v.x).toBeGreaterThan(5);
    expect(v.y).toBeCloseTo(3, 1);
    expect(e.cz).toBeCloseTo(6.8, 1);
    // Writes over the same vector: a chunk must leave with less than 1 m/s of rise where the snow
    // before it had 3.
    vitesseMorceau(e, 0.5, v);
    expect(v.y).toBeLessThan(1);
  });

  test.each([
    ['full edge in a hard turn', { ...enVirage, v: 27.5 }, 1, 1],
    ['straight on, fast', { v: 22 }, 1, 0.33],
    ['barely touched', enVirage, 0.04, 0],
    ['at rest', { v: 0.4 }, 1, 0],
  ])('%s', (_nom, etat, intensite, part) => {
    // Two decimals mean within 0.005. The 0.04 of the barely touched case is the value of
    // G3.RATE_MIN, which must still yield nothing in the same hard turn.
    expect(debitPatin({ ...creeEtatGerbe(), ...etat }, intensite)).toBeCloseTo(part, 2);
  });
});

describe('the ride', () => {
  // All gestures at zero; each case overrides a few. With no gesture the side is 1, not 0. The
  // brake's own side wins over the steering: 0.8 against -0.6 gives 1. A light touch of -0.28 sets
  // the side although its force is 0.
  const carre = { lastScrub: 0, lastSteer: 0, bdDig: 0, bdSide: 0 };
  test.each([
    ['straight on', {}, 20, 0, 1],
    ['a hard carve to the left', { lastScrub: 0.03, lastSteer: -1 }, 20, 1, -1],
    ['the brake at speed', { bdDig: 1, bdSide: 0.8, lastSteer: -0.6 }, 20, 0.9, 1],
    ['the brake at rest', { bdDig: 1, bdSide: 0.8 }, 0, 0, 1],
    ['a light touch', { lastSteer: -0.28 }, 20, 0, -1],
  ])('%s', (_nom, gestes, v, force, cote) => {
    const l = { ...carre, ...gestes };
    expect(forceCarre(l, v)).toBeCloseTo(force, 5);
    expect(coteCarre(l)).toBe(cote);
  });

  // Counts births over `n` images. `nEmis` only grows, whereas `vivants` is counted afresh in each
  // update and would lose the puffs that died.
  const jette = (n = 30): number => {
    const avant = gerbe.nEmis;
    for (let i = 0; i < n; i++) emetNeige(PAS);
    return gerbe.nEmis - avant;
  };

  test('raises powder at speed, but none in the air, on a rail or in a pause', () => {
    expect(jette()).toBeGreaterThan(50);
    luge.airborne = true;
    expect(jette()).toBe(0);
    luge.airborne = false;
    // An empty object is enough to stand for a rail here, hence the cast. Each state is undone
    // before the next is set, so that each one is shown to stop the snow by itself.
    luge.slide = {} as typeof luge.slide;
    expect(jette()).toBe(0);
    luge.slide = null;
    etatJeu.paused = true;
    expect(jette()).toBe(0);
  });

  test('throws the same snow at any image rate', () => {
    // One second of riding cut into `images` steps. Were the fraction of a puff left over in each
    // image dropped, 240 short steps would throw far less than 20 long ones.
    const compte = (images: number): number => {
      const avant = gerbe.nEmis;
      for (let i = 0; i < images; i++) emetNeige(1 / images);
      return gerbe.nEmis - avant;
    };
    const [lent, vite] = [compte(20), compte(240)];
    expect(Math.abs(lent - vite)).toBeLessThan(4);
  });

  test('trails dust after a take-off, for half a second at most', () => {
    // One image of riding first: it gives the powder the intensity that is checked below and that
    // the sled takes into the air.
    jette(1);
    // Answers the number of the last image that still threw, not how many did. Over 120 images, or
    // 2 s, it must lie above 20 and at most at 33, which is 0.55 s.
    const traine = (pas: number): number => {
      luge.airborne = true;
      neigeDecollage();
      let partis = 0;
      for (let i = 0; i < pas; i++) {
        const avant = gerbe.nEmis;
        neigeVolMaj(PAS);
        if (gerbe.nEmis > avant) partis = i + 1;
      }
      return partis;
    };
    expect(poudre.intensite).toBeGreaterThan(0.1);
    expect(traine(120)).toBeGreaterThan(20);
    expect(traine(120)).toBeLessThanOrEqual(33);
    // Five images into a trail the sled touches down for one image, then flies again without a new
    // take-off. The rest of the old trail must not resume.
    traine(5);
    luge.airborne = false;
    neigeVolMaj(PAS);
    luge.airborne = true;
    const avant = gerbe.nEmis;
    neigeVolMaj(PAS);
    expect(gerbe.nEmis).toBe(avant);
  });

  test('draws the snow of a lip out behind the flying sled, with no lump in it', () => {
    const jets = (levre: boolean): number[] => {
      luge.airborne = true;
      neigeDecollage();
      if (levre) neigeLevre(1);
      return Array.from({ length: 33 }, () => {
        const avant = gerbe.nEmis;
        neigeVolMaj(PAS);
        return gerbe.nEmis - avant;
      });
    };
    const somme = (n: number[]) => n.reduce((a, b) => a + b);
    const [sans, avec] = [jets(false), jets(true)];
    expect(somme(avec)).toBeGreaterThan(somme(sans) + 100);
    // No image may hold an eighth of the whole. Spread evenly over the 33 images, each would hold
    // about a thirty-third.
    expect(Math.max(...avec)).toBeLessThan(somme(avec) / 8);
  });

  test('draws no line of snow to where the sled is set down', () => {
    etatVue.rider.position.set(800, 0, 0);
    updateSnowSpray(PAS);
    jette();
    // Only living puffs count: places never written hold -1e9 in `pos`, and dead ones keep their
    // last position. Either could spoil the minimum.
    const xs = Array.from({ length: gerbe.max }, (_, i) => i)
      .filter((i) => gerbe.age[i] < gerbe.life[i])
      .map((i) => gerbe.pos[3 * i]);
    expect(Math.min(...xs)).toBeGreaterThan(790);
  });

  test('throws snow as dark as the shade of a ridge, which the sun knows nothing of', () => {
    const lumiere = (horizon: number, jour = false): number => {
      monde.horizon = horizon;
      etatJeu.ENABLE_MODE_JOUR = jour;
      updateSnowSpray(PAS);
      return monde.lune;
    };
    expect([lumiere(-1e9), lumiere(1e9), lumiere(1e9, true)]).toEqual([1, 0, 1]);
    // Puts the open horizon and the night back, since `beforeEach` restores neither.
    lumiere(-1e9);
  });

  test('a quick change of edge throws a fan, not a ball', () => {
    luge.carveLean = 0.3;
    updateSnowSpray(PAS);
    // From 0.3 to -0.3 in one image is 0.6 rad in 1/60 s, or 36 rad/s, far above CHECK_D, at 25
    // m/s, above CHECK_V.
    luge.carveLean = -0.3;
    const jets = Array.from({ length: 20 }, () => {
      const avant = gerbe.nEmis;
      updateSnowSpray(PAS);
      return gerbe.nEmis - avant;
    });
    // CHECK_N puffs over CHECK_S seconds: 0.25 s is 15 images, and 90 / 15 = 6 in each. The last
    // five of the 20 images throw nothing more.
    expect(Math.max(...jets)).toBe(6);
    expect(jets.reduce((a, b) => a + b)).toBe(90);
  });

  test.each([
    ['the sled flies', () => void (luge.airborne = true)],
    ['it is set down elsewhere', gerbeRaz],
  ])('that fan ends when %s', (_nom, part) => {
    const image = (): number => {
      const avant = gerbe.nEmis;
      updateSnowSpray(PAS);
      return gerbe.nEmis - avant;
    };
    luge.carveLean = 0.3;
    image();
    luge.carveLean = -0.3;
    expect(image()).toBeGreaterThan(0);
    part();
    expect(image()).toBe(0);
  });
});

describe('on any screen', () => {
  test.each([30, 60, 144])('a slow change of edge throws no burst at %i images a second', (ips) => {
    // 1 rad/s, in steps of the ride.
    luge.carveLean = 0.1;
    updateSnowSpray(1 / ips);
    const avant = gerbe.nEmis;
    for (let i = 1; i <= ips / 5; i++) {
      // The lean moves in the ride's steps of 1/60 rad, whatever the image rate. At 144 images a
      // second, one step within one image looks like 144 / 60 = 2.4 rad/s, above CHECK_D, though
      // the true rate is 1. The 1e-9 keeps a quotient just short of a whole number from being
      // rounded down a step.
      luge.carveLean = 0.105 - Math.floor((60 * i) / ips + 1e-9) / 60;
      updateSnowSpray(1 / ips);
    }
    // Makes sure that the lean did change sides; otherwise the absence of a burst would prove
    // nothing.
    expect(luge.carveLean).toBeLessThan(0);
    expect(gerbe.nEmis).toBe(avant);
  });

  test('snow creeps as far along the ground', () => {
    const rampe = (ips: number): number => {
      // A constant 0.5 for chance makes the swirl (2 × 0.5 - 1) × SWIRL = 0, so the puff runs
      // straight along x. Born at ground level, it is slowed by the ground from its first step,
      // and half a second is less than the shortest life of powder.
      const i = gerbe.nait(POUDRE, { x: 0, y: 0, z: 0 }, { x: 6, y: 0, z: 0 }, 1, 0, 4, () => 0.5);
      for (let k = 0; k < ips / 2; k++) gerbe.update(1 / ips);
      return gerbe.pos[3 * i];
    };
    const reference = rampe(60);
    expect(Math.abs(rampe(30) / reference - 1)).toBeLessThan(0.1);
    expect(Math.abs(rampe(144) / reference - 1)).toBeLessThan(0.1);
  });
});

describe('what flies', () => {
  // Chance fixed at 0.5 removes swirl and spin. The 4 seconds of life reach only the cloud, as 4 ×
  // (0.75 + 0.25) = 4; the other kinds draw theirs from their own ranges.
  const nait = (matiere: 0 | 1 | 2 | 3, y: number, vx = 0): number =>
    gerbe.nait(matiere, { x: 0, y, z: 0 }, { x: vx, y: 0, z: 0 }, 1, 0, 4, () => 0.5);
  const vit = (s: number): void => {
    for (let i = 0; i < 60 * s; i++) gerbe.update(PAS);
  };

  test('powder falls slowly, a chunk fast, a cloud hangs', () => {
    const [p, c, n] = [nait(POUDRE, 50), nait(MORCEAU, 50), nait(NUAGE, 50)];
    vit(1);
    const chute = (i: number): number => 50 - gerbe.pos[3 * i + 1];
    expect(chute(c)).toBeGreaterThan(4);
    expect(chute(p)).toBeGreaterThan(2);
    expect(chute(p)).toBeLessThan(3.5);
    // Fall and drag balance near 0.45 m/s for the cloud: 3.2 × 0.45 × (1 + 0.225 × 0.45) is about
    // 1.6, its G_NUAGE.
    expect(chute(n)).toBeLessThan(0.5);
  });

  test('a chunk lies on the slope where it comes down', () => {
    monde.pente = 0.5;
    // Born with a ground of 0, which is wrong further down the slope: the chunk must ask for the
    // ground as it moves. It comes to lie 0.02 m above it.
    const i = nait(MORCEAU, 1, 8);
    vit(3);
    const [x, y] = gerbe.pos.subarray(3 * i, 3 * i + 2);
    expect(x).toBeGreaterThan(3);
    expect(y - sol(x)).toBeCloseTo(0.02, 2);
  });

  test('all hangs in the air in a pause', () => {
    nait(POUDRE, 5, 3);
    vit(0.1);
    etatJeu.paused = true;
    // Spread into a new array, because `subarray` is a view of the engine's own memory and would
    // compare equal to itself whatever moved.
    const avant = [...gerbe.pos.subarray(0, 30), ...gerbe.alp.subarray(0, 10)];
    updateSnowSpray(PAS);
    expect([...gerbe.pos.subarray(0, 30), ...gerbe.alp.subarray(0, 10)]).toEqual(avant);
  });
});

describe('a landing', () => {
  test.each([
    ['of reference', 6, 0, 1, 1409, 1],
    ['on groomed snow', 6, 1, 1, 282, 0.765],
    ['soft', 1, 0, 1, 353, 0.55],
    ['terrible', 30, 0, 1, 2148, 1.45],
    ['that was no flight', 6, 0, 0, 0, 0.55],
  ])('%s', (_nom, vNormal, damage, contact, nombre, k) => {
    // Groomed snow gives a fifth of the puffs: 0.2 × 1409 rounds to 282. Without contact none are
    // left, yet `k` stays at 0.55, as in the soft landing.
    const dose = doseReceptionNeige(vNormal, 20, damage, contact);
    expect(dose.nombre).toBe(nombre);
    expect(dose.k).toBeCloseTo(k, 2);
  });

  test.each([
    ['straight', 0, 5, 0],
    ['backwards', 0, -5, 0],
    ['toward its left', 5, 0, 1],
  ])('%s across its runners', (_nom, vx, vz, travers) => {
    expect(traversReception(0, vx, vz)).toBeCloseTo(travers, 9);
  });

  // Collects the puffs of a landing without an engine. The sled stands still, so the speeds are
  // those of the throw alone, and each is copied at once in case the emitter reuses its vector.
  const tombe = (travers: number, normale = new Vector3(0, 1, 0), lisible = true) => {
    const jets: { x: number; z: number; v: Vector3 }[] = [];
    const dose = doseReceptionNeige(6, 0, 0, 1);
    emetReceptionNeige(
      { x: 0, z: 0, yaw: 0, vx: 0, vz: 0, travers, lisible, normale, sol: () => 0, dose },
      (p, { x, y, z }) => jets.push({ x: p.x, z: p.z, v: new Vector3(x, y, z) }),
    );
    return jets;
  };

  test('throws as much from either runner, or nearly all from the side that leads', () => {
    const droit = tombe(0);
    const aGauche = droit.filter(({ x }) => x > 0).length;
    // Twice the left share less the whole is 0 for an even split and 1 either way when the number
    // is odd.
    expect(Math.abs(2 * aGauche - droit.length)).toBeLessThanOrEqual(1);
    expect(droit.every(({ x, v }) => x * v.x > 0)).toBe(true);
    const biais = tombe(1);
    expect(biais.filter(({ x }) => x > 0).length).toBeGreaterThan(0.88 * biais.length);
    expect(biais.every(({ v }) => v.x > 0)).toBe(true);
  });

  test('bursts in a circle where one need not see how the sled came down', () => {
    const rond = tombe(1, undefined, false);
    const part = (dedans: (j: (typeof rond)[number]) => boolean) =>
      rond.filter(dedans).length / rond.length;
    expect(Math.abs(part(({ x }) => x > 0) - 0.5)).toBeLessThan(0.1);
    expect(Math.abs(part(({ z }) => z > 0) - 0.5)).toBeLessThan(0.1);
    // Between the runners, too, and all of it away from the middle.
    expect(part(({ x }) => Math.abs(x) < 0.4)).toBeGreaterThan(0.4);
    // A positive dot product of place and velocity means that the puff moves away from the middle.
    expect(rond.every(({ x, z, v }) => x * v.x + z * v.z > 0)).toBe(true);
  });

  test('throws nothing into a steep side', () => {
    // The normal leans toward -x, so the ground rises toward +x at about 63°, just where a sled
    // with `travers` 1 throws its snow. A positive dot product means that the puff leaves the
    // surface.
    const normale = new Vector3(-2, 1, 0).normalize();
    expect(tombe(1, normale).every(({ v }) => v.dot(normale) > 0)).toBe(true);
  });

  test('leaves one of at most eight hollows, and none where the snow felt no shock', () => {
    for (let i = 0; i < 9; i++) receptionNeige(3, 1);
    expect(chocs).toHaveLength(8);
    // `toBe` compares identity: a new hollow with equal values would fail, too.
    const dernier = chocs.at(-1);
    receptionNeige(0, 1);
    expect(chocs.at(-1)).toBe(dernier);
  });

  /** Puffs thrown in each of the next 30 images, while the sled rides on toward +z. */
  const jets = (): number[] =>
    Array.from({ length: 30 }, (_, i) => {
      const avant = gerbe.nEmis;
      // Moved before the update, by 25 m/s × 1/60 s = 0.42 m an image, or 12.5 m over the 30
      // images. The landing test needs its living puffs strewn over more than 8 m of that.
      etatVue.rider.position.z = 25 * PAS * (i + 1);
      updateSnowSpray(PAS);
      return gerbe.nEmis - avant;
    });

  test('draws its snow out behind the sled, less and less, not as two balls', () => {
    receptionNeige(3, 1);
    const partis = jets();
    expect(partis.reduce((a, b) => a + b)).toBe(785);
    expect(Math.max(...partis)).toBe(partis[0]);
    expect(partis[0]).toBeLessThan(785 / 10);
    const zs = Array.from({ length: gerbe.max }, (_, i) => i)
      .filter((i) => gerbe.age[i] < gerbe.life[i])
      .map((i) => gerbe.pos[3 * i + 2]);
    expect(Math.max(...zs) - Math.min(...zs)).toBeGreaterThan(8);
  });

  test('throws no more once the sled flies again or is set down elsewhere', () => {
    receptionNeige(3, 1);
    luge.airborne = true;
    expect(Math.max(...jets())).toBe(0);
    luge.airborne = false;
    receptionNeige(3, 1);
    gerbeRaz();
    expect(Math.max(...jets())).toBe(0);
  });

  test('leaves a hollow without its snow, larger for a steeper fall', () => {
    reglagesReception.ENABLE_RECEPTION_PARTICULES = false;
    reglagesReception.ENABLE_POWDER_WAVE = false;
    // The drawn puff has no page to load from.
    vi.spyOn(console, 'error').mockReturnValue();
    try {
      const avant = gerbe.nEmis;
      receptionNeige(3, 1, 6);
      receptionNeige(3, 1, 20);
      expect(gerbe.nEmis).toBe(avant);
      // The list still holds hollows of earlier landings, so only its last two are read.
      const [un, deux] = chocs.slice(-2);
      expect([un.k, un.profondeur]).toEqual([1, 1]);
      expect(deux.k).toBeCloseTo(1.494, 3);
      // A mere hop, too.
      receptionNeige(0.2, 0, 0.2);
      expect(chocs.at(-1)).toMatchObject({ k: 0.55, profondeur: 1 });
    } finally {
      // In `finally`, so that a failed check does not leave later tests without landing snow.
      reglagesReception.ENABLE_RECEPTION_PARTICULES = true;
    }
  });
});

describe('clods', () => {
  const seme = (): void =>
    mottesSeme({ ...creeEtatGerbe(), ...enVirage, yawRate: -1, y: 0.1 }, 1, 1, 1, 1);

  test('fly out of the turn, roll, mark the snow and lie on it', () => {
    seme();
    // A copy of the list that keeps hold of each clod, so that the same ones can be followed
    // through 240 images, or 4 s, until they lie still.
    const mottes = [...mottesListe()];
    expect(mottes.length).toBeGreaterThan(20);
    expect(mottes.every(({ v }) => v.x > 0)).toBe(true);
    for (let i = 0; i < 240; i++) updateMottesBlocs(PAS);
    // On level ground at 0, a clod at rest has its centre 0.16 of its `t` above the snow.
    expect(mottes.every(({ posee, p, t }) => posee && Math.abs(p.y - 0.16 * t) < 1e-6)).toBe(true);
    const marques = mottesPourChaqueMarque(0, 0, 30, () => {});
    expect(marques).toBeGreaterThan(mottes.length);
    expect(mottesPourChaqueMarque(200, 0, 30, () => {})).toBe(0);
  });

  test('are taken back when the rider is far away, and never run out', () => {
    for (let i = 0; i < 60; i++) seme();
    expect(mottesListe()).toHaveLength(MB.MAX);
    etatVue.rider.position.x = 120;
    updateMottesBlocs(PAS);
    expect(mottesListe()).toHaveLength(0);
    expect(mottesPourChaqueMarque(0, 0, 30, () => {})).toBe(0);
  });

  test('are closed blocks, the same at each start', () => {
    const p = formeBloc(0x51ed0).getAttribute('position');
    const sommet = (i: number): Vector3 => new Vector3().fromBufferAttribute(p, i);
    let volume = 0;
    for (let i = 0; i < p.count; i += 3) {
      // Sums the signed volumes of the tetrahedra from the origin to each triangle, a · (b × c) /
      // 6. For a closed surface with its faces turned outward, that is the volume inside; faces
      // turned inward would make it negative.
      volume += sommet(i).dot(sommet(i + 1).cross(sommet(i + 2))) / 6;
    }
    expect(volume).toBeGreaterThan(0.8);
    expect(volume).toBeLessThan(1.2);
    const coins = Array.from({ length: p.count }, (_, i) => sommet(i).toArray());
    // One corner pinned to five decimals: the same argument must give the same block in every run.
    expect(coins).toContainEqual(
      [-0.457252, -0.511927, -0.401013].map((c) => expect.closeTo(c, 5)),
    );
  });
});
