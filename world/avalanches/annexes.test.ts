// What sleeps beside the avalanches, switched on one by one on the finished mountain.
import '../../tests/outils/sans-page';
import { ImageLoader, type InstancedMesh, Matrix4, Object3D, Vector3 } from 'three';
import { afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest';
import { chargeMontagne } from '../../atelier/montagne';
import { playDistant } from '../../audio/audio-jeu';
import { enCarte, worldMeters, wX, wZ } from '../../commun/coordonnees';
import { drapeaux } from '../../commun/drapeaux';
import { contexteTraces } from '../../effects/traces/contexte';
import { etatLuge, lugeEcrite } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { OBSTACLES, obGrid } from '../../ride/chocs/obstacles';
import { lugePosee } from '../../ride/glisse/remise-luge';
import { hDessineXZ } from '../../terrain/dessin/sol-dessine';
import { hU } from '../../terrain/hauteurs/elevation';
import { dossierSansPage } from '../../tests/outils/decor';
import { blocsVusInstalle } from '../hors-jeu/avalanche-blocs-vus';
import { coule, DEPOTS, depotsCalcule, depotsEtat } from '../hors-jeu/avalanche-depots';
import { avalancheLoinEtat, gronde } from '../hors-jeu/avalanche-lointaine';
import { avalancheNuage, nuageRegle } from '../hors-jeu/avalanche-nuage';
import {
  intensiteSillage,
  pierreOuvreSillage,
  selectionneSillages,
} from '../hors-jeu/avalanche-poudre';
import { plaquesRegle } from '../hors-jeu/avalanche-releve';
import { neigeTombe, SNOWFALL_LIFE } from '../hors-jeu/chutes-neige';
import { fissureCroisee, fissurePositions, sondeFissure } from '../hors-jeu/fissure';
import { octetsFissure } from '../hors-jeu/fissure-image';
import { COULANTES, pierresAnciennes } from '../hors-jeu/pierres-anciennes';
import { batirCroix, croixIci } from '../mobilier/croix-interdit';
import { avalancheBlocs, COLS, creeBloc } from './avalanche-blocs';
import { rebondBloc } from './avalanche-contact';
import { COULOIRS } from './avalanche-couloirs';
import { avalanchePierresObstacles, PIERRES, pierresAllure } from './avalanche-pierres';
import { AVAL } from './avalanche-reglages';
import {
  avalancheArme,
  avalancheDeclenche,
  avalancheInstalle,
  partis,
  plaquesPas,
  updateAvalanches,
} from './avalanches';
import { hauteurPlaques, plaquePour, reglages } from './plaques-fragiles';

// The rest of the audio module stays real. The stub returns a function, so a caller that keeps the
// result can still call it.
vi.mock('../../audio/audio-jeu', async (vrai) => ({
  ...(await vrai<object>()),
  playDistant: vi.fn(() => () => {}),
}));

// The mountain is loaded once and shared by all tests below, so each test must undo what it
// changes in it.
beforeAll(async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  vi.spyOn(console, 'log').mockReturnValue();
  await chargeMontagne();
  drapeaux.ENABLE_AVAL_LOINTAINE = true;
  await avalancheInstalle();
});

// Each test starts with the avalanches armed again and no sounds counted.
beforeEach(() => {
  avalancheArme();
  vi.mocked(playDistant).mockClear();
});
// Some tests switch corridors off or raise the dust; neither may reach the next test.
afterEach(() => {
  nuageRegle({ taux: 0 });
  for (const c of COULOIRS) c.on = true;
});

/** The sled stands still `metres` beside corridor `i`. */
function pose(i: number, metres: number): void {
  const { u, v } = COULOIRS[i];
  // Only `u` is shifted. Metres are divided by `worldMeters` because the sled is placed in map
  // shares.
  lugePosee(u + metres / worldMeters, v, 0);
  lugeEcrite.started = true;
}

/**
 * Plays the avalanches in steps of a sixtieth of a second: 0.1 s makes 6 steps.
 */
function vit(secondes: number): void {
  for (let k = 0; k < 60 * secondes; k++) updateAvalanches(1 / 60);
}

describe('cracks', () => {
  beforeAll(async () => {
    // 48 bytes are 4 by 3 pixels of four channels each, all at 255.
    const noir = { width: 4, height: 3, data: new Uint8Array(48).fill(255) };
    vi.spyOn(ImageLoader.prototype, 'loadAsync').mockResolvedValue(noir as never);
    const trait = { drawImage: () => {}, getImageData: () => noir };
    const document = { createElement: () => ({ getContext: () => trait }) };
    vi.stubGlobal('document', document);
    expect(sondeFissure().actif).toBe(false);
    plaquesRegle({ on: false });
    // The cracks get ready some time after the slabs are switched off. The stubbed loader and
    // canvas therefore stay until the probe reports them active.
    await vi.waitFor(() => expect(sondeFissure().actif).toBe(true), 120_000);
    vi.unstubAllGlobals();
  });

  test('run level across the corridors, and leave a way around', () => {
    const segments = fissurePositions(hU, worldMeters);
    expect(segments).toHaveLength(49);
    for (const [k, a] of segments.entries()) {
      // Half a segment is 7.5 m, and its outer end must stay 1 m inside the slab's edge. A slab 40
      // m wide allows a shift of 11.5 m; one of 17 m or less allows none.
      expect(Math.abs(a.dec) + 7.5).toBeLessThanOrEqual(Math.max(7.5, a.plaque / 2 - 1) + 1e-6);
      const b = segments[k + 1];
      // Neighbours in the same corridor lie 25 m apart; the last segment of a corridor has no such
      // neighbour.
      if (b?.i === a.i) expect(Math.hypot(a.x - b.x, a.z - b.z)).toBeCloseTo(25, 6);
    }
    const sonde = sondeFissure();
    if (!sonde.actif) throw new Error(sonde.note);
    // Running level means that the height changes along a crack by less than a quarter of what it
    // changes across it.
    expect(sonde.denivele_le_long_m).toBeLessThan(0.25 * sonde.denivele_en_travers_m);
  });

  test('a way that cuts one names its corridor; beside it, along it, or in a leap it does not', () => {
    for (const { i, x, z, cap } of fissurePositions(hU, worldMeters)) {
      const [c, s] = [Math.cos(cap), Math.sin(cap)];
      // A straight way across the crack, from `m` metres on one side to `m` on the other, shifted
      // `le` metres along it.
      const passe = (m: number, le = 0) =>
        fissureCroisee(
          x + c * le + s * m,
          z + s * le - c * m,
          x + c * le - s * m,
          z + s * le + c * m,
        );
      // In turn: 16 m straight across, the same 60 m further along, 62 m in a single step, and no
      // movement at all. Only the first counts as a crossing.
      expect([passe(8), passe(8, 60), passe(31), passe(0)]).toEqual([i, -1, -1, -1]);
      // Two metres along the crack itself, which cuts nothing.
      expect(fissureCroisee(x - c, z - s, x + c, z + s)).toBe(-1);
    }
  });

  test('who rides over one brings the snow down, who jumps over it does not', () => {
    const [{ i, x, z, cap }] = fissurePositions(hU, worldMeters);
    const passe = (airborne: boolean): number[] => {
      // The sled stands one metre past the crack and its previous place is one metre before it, so
      // this one step crosses it.
      lugePosee(enCarte(x - Math.sin(cap)), enCarte(z + Math.cos(cap)), 0);
      Object.assign(lugeEcrite, { started: true, airborne });
      lugeEcrite.prevU = enCarte(x + Math.sin(cap));
      lugeEcrite.prevV = enCarte(z - Math.cos(cap));
      plaquesPas();
      return [...partis];
    };
    // The leap goes first: nothing arms the slopes again between the two passes, so a released
    // corridor would still be in `partis`.
    expect([passe(true), passe(false)]).toEqual([[], [i]]);
    avalancheArme();
    // Puts the slabs back for the tests that follow; the cracks remain known to the probe.
    plaquesRegle({ on: true });
    expect(sondeFissure()).toMatchObject({ fissures: 49 });
    lugeEcrite.airborne = false;
  });

  test('a mountain that starts without slabs has a cross above each of them', async () => {
    // These globals are replaced for this test only and put back by hand below.
    const avant = { document: globalThis.document, fetch: globalThis.fetch };
    dossierSansPage();
    // Nine stones in a row, from v 0.90 to 0.98, added to the obstacles to see which of them get a
    // cross too.
    const rochers = Array.from({ length: 9 }, (_, k) => ({ u: 0.9, v: 0.9 + k / 100 }));
    const n = OBSTACLES.length;
    for (const lieu of rochers) OBSTACLES.push({ ...lieu, rad: 1, pierre: true });
    reglages.ENABLE_PLAQUE_FRAGILE = false;
    const croix = await batirCroix();
    reglages.ENABLE_PLAQUE_FRAGILE = true;
    // Cuts off the added stones; the list is shared with the other tests.
    OBSTACLES.length = n;
    Object.assign(globalThis, avant);
    // One cross for each of the 49 cracks, and one for each added stone where `croixIci` allows
    // it.
    expect(croix).toBe(49 + rochers.filter(({ u, v }) => croixIci(u, v)).length);
  });

  test('a drawn line gets a dark bottom, a bright lip and no trace beside it', () => {
    // From black to nothing.
    const data = [255, 160, 60, 0].flatMap((a) => [0, 0, 0, a]);
    const { couleur, relief } = octetsFissure({ width: 1, height: 4, data });
    // Every fourth byte from 3 on is the alpha of one of the four pixels.
    const alpha = [3, 7, 11, 15].map((k) => couleur[k]);
    expect([alpha[0], alpha[3]]).toEqual([255, 0]);
    // Index 8 is the red of the third pixel, on the faint edge of the line, and index 0 that of
    // the first, at its darkest.
    expect(couleur[8]).toBeGreaterThan(couleur[0] + 150);
    // Down into the crack.
    expect(relief[5]).toBeLessThan(60);
  });
});

describe('dust', () => {
  test('rises from a slab as the rate says, the same each time, and not out of sight', () => {
    // Releases corridor 15 with the rider at the given distance and returns the dust after two
    // seconds. Arming first makes the runs independent of each other.
    const nuage = (metres: number, taux: number) => {
      avalancheArme();
      pose(15, metres);
      nuageRegle({ taux });
      avalancheDeclenche(15);
      vit(2);
      return avalancheNuage();
    };
    // The run at rate 0 comes first, while no cloud is installed yet.
    const sans = nuage(100, 0);
    expect(sans).toEqual({ installe: false, vivants: 0, taux: 0 });
    // Two runs with the same settings must agree in full, so the dust may not depend on chance.
    const [a, b] = [nuage(100, 0.5), nuage(100, 0.5)];
    expect(a).toEqual(b);
    expect(a.vivants).toBeGreaterThan(100);
    expect(nuage(100, 1).vivants).toBeGreaterThan(1.5 * a.vivants);
    // Stones have a dust of their own, as far from the rider as the snow's.
    expect(nuage(900, 1).vivants).toBe(0);
    avalancheArme();
    expect(avalancheNuage().vivants).toBe(0);
  });

  test('the faster a block, the higher it hops', () => {
    // The highest hop of a block in ten seconds at a steady speed `v`, starting on the ground.
    const haut = (v: number): number => {
      const o = { hb: 0, vy: 0, v };
      let max = 0;
      for (let k = 0; k < 600; k++) {
        rebondBloc(o, 1 / 60, AVAL.G, AVAL.REBOND, AVAL.REBOND_SOL, AVAL.REBOND_MIN);
        max = Math.max(max, o.hb);
      }
      return max;
    };
    expect(haut(0)).toBe(0);
    expect(haut(10)).toBeGreaterThan(0.2);
    // Twice the speed must give more than three times the height, so the growth is steeper than in
    // proportion.
    expect(haut(20)).toBeGreaterThan(3 * haut(10));
  });

  test('the eight nearest rolling stones cut it', () => {
    avalancheDeclenche(15);
    const [modele] = avalanchePierresObstacles();
    const pierre = (x: number, v = 5) => {
      // A real stone serves as the model, so that fields which the test doesn't name hold
      // plausible values. It rolls toward +x at z 0.
      return { ...modele, x, z: 0, dx: 1, dz: 0, v, taille: 0.9, t: 9, delai: 0, hb: 0, arret: 0 };
    };
    const pierres = [99, 5, 40, 10, 60, 20, 70, 30, 50, 80].map((x) => pierre(x));
    // The nearest of all, but at speed 2 instead of 5: it must not be chosen.
    pierres.push(pierre(1, 2));
    const indices = new Int32Array(8);
    const n = selectionneSillages(pierres, { x: 0, z: 0 }, indices, new Float64Array(8));
    expect(n).toBe(8);
    // The choice comes back ordered by distance; 80 and 99 find no place among the eight.
    expect([...indices].map((k) => pierres[k].x)).toEqual([5, 10, 20, 30, 40, 50, 60, 70]);
    // The same stone 4 m above the snow cuts nothing.
    expect(pierreOuvreSillage({ ...pierre(0), hb: 4 })).toBe(false);
    // The stone is at x 0 and heads for +x, so these points lie 1 m ahead of it, 0.1 m behind and
    // 6 m behind. Only the one close behind is in the wake.
    const creux = [-1, 0.1, 6].map((d) => intensiteSillage(-d, 0, pierre(0)));
    expect(creux).toEqual([0, 0.9, 0]);
    // Just behind the stone but 1.7 m to the side is already outside the wake.
    expect(intensiteSillage(-0.1, 1.7, pierre(0))).toBe(0);
  });
});

describe('far away', () => {
  test('the nearest corridor that nobody can release goes, and rumbles', () => {
    // Takes chance out of the distant avalanches, so that the same corridor goes each time.
    vi.spyOn(Math, 'random').mockReturnValue(0);
    // Distance in metres from the sled to corridor `i`.
    const vers = (i: number): number =>
      Math.hypot(wX(COULOIRS[i].u) - wX(etatLuge.rx), wZ(COULOIRS[i].v) - wZ(etatLuge.rz));
    pose(15, 0);
    // With every corridor still on, 71 s pass without a distant avalanche.
    vit(71);
    expect([partis.size, avalancheLoinEtat().actif]).toEqual([0, false]);
    // The corridors between 520 and 1700 m away, the same two distances that bound the rumble
    // cases below.
    const loin = COULOIRS.map((_, i) => i).filter((i) => vers(i) > 520 && vers(i) < 1700);
    // The sled's own corridor is switched off too, but at distance 0 it must not be the one that
    // goes.
    for (const i of [15, ...loin]) COULOIRS[i].on = false;
    // Advances second by second and stops at the first departure, so that no second one can join
    // it.
    for (let k = 0; k < 71 && !partis.size; k++) vit(1);
    const proche = loin.toSorted((a, b) => vers(a) - vers(b))[0];
    expect([...partis]).toEqual([proche]);
    expect(avalancheBlocs()).toHaveLength(64);
    expect(avalancheLoinEtat().actif).toBe(true);
    const sons = vi.mocked(playDistant).mock.calls.map(([, o]) => o?.volume ?? 0);
    expect(sons.length).toBeGreaterThan(0);
    // A distant rumble stays at half volume or below.
    expect(Math.max(...sons)).toBeLessThanOrEqual(0.5);
    vi.mocked(Math.random).mockRestore();
  });

  // The expected figures lie on a straight line between 520 m (0.5 and 530) and 1700 m (0.16 and
  // 190). At 600 m that gives 0.5 - 0.34 * 80 / 1180 = 0.477, and 507 for the cutoff. The listener
  // stands at the origin and looks toward +z.
  test.each([
    ['ahead, near', 0, 520, 0.5, 530, 0],
    ['behind, far', 0, -1700, 0.16, 190, 0],
    // Who looks toward +z has -x on his right.
    ['on the right', -600, 0, 0.477, 507, 1],
    ['on the left', 600, 0, 0.477, 507, -1],
  ])('a rumble %s', (_nom, x, z, volume, cutoff, pan) => {
    const son = gronde({ x, z }, { x: 0, z: 0 }, 0);
    expect(son.volume).toBeCloseTo(volume, 2);
    expect(Math.round(son.cutoff)).toBe(cutoff);
    expect(son.pan).toBeCloseTo(pan, 6);
  });
});

describe('deposits', () => {
  test('lie below every corridor, where snow can rest', () => {
    const depots = depotsCalcule();
    const { blocs, taille_max_m, liste } = depotsEtat(depots);
    // Each of the 26 corridors has at least one deposit, and together they hold at most 676
    // blocks.
    expect(new Set(liste.map((d) => d.i)).size).toBe(26);
    expect(blocs).toBeLessThanOrEqual(26 * 26);
    expect(taille_max_m).toBeLessThanOrEqual(2.4);
    for (const { u, v, i, course } of liste) {
      // A deposit must lie lower than the place of its own corridor.
      expect(hU(u, v)).toBeLessThan(hU(COULOIRS[i].u, COULOIRS[i].v));
      expect(course).toBeGreaterThan(0);
    }
    // Without an argument the state tells what is installed: computing deposits installs none.
    expect(depotsEtat().blocs).toBe(0);
  });

  test('a block that nearly stops in a dip flows on', () => {
    // Five slow steps on a shelf, then down again.
    const coud = (plat: number) => (u: number) => {
      // A slope that drops 0.6 m per metre down to x 0, a level shelf of `plat` metres, then the
      // same slope again.
      const x = wX(u);
      return x < 0 ? -0.6 * x : x < plat ? 0 : -0.6 * (x - plat);
    };
    // Sends a block off 60 m before the shelf, at speed 1, and returns what `coule` counts, with
    // `PAS_MAX` as the limit.
    const part = (plat: number): number => {
      const b = { ...creeBloc(), x: -60, dx: 1, v: 1 };
      return coule(coud(plat), worldMeters, b);
    };
    // On a shelf of 2000 m the block comes to rest before the limit. On one of 1 m it gets across
    // and is still moving when the steps run out.
    expect(part(2000)).toBeLessThan(DEPOTS.PAS_MAX);
    expect(part(1)).toBe(DEPOTS.PAS_MAX);
  });
});

describe('looks that play does without', () => {
  // The visible objects of the scene whose name matches. Hidden ones stay in the scene, so looking
  // for the name alone wouldn't do.
  const vus = (nom: RegExp) =>
    etatVue.scene.children.filter((o) => nom.test(o.name) && o.visible) as InstancedMesh[];

  test('one sheet covers the blocks of a slab, and goes with them', () => {
    plaquesRegle({ volume: false });
    pose(15, 400);
    avalancheDeclenche(15);
    vit(0.1);
    // After six steps the sheet doesn't show yet; three seconds later it does, and no snow front
    // with it.
    expect(vus(/^Vague avalanche/)).toEqual([]);
    vit(3);
    expect(vus(/^Vague avalanche|^Front de neige/).map((o) => o.name)).toEqual(['Vague avalanche']);
    // The block in row 3, column 7, as the blocks are stored row by row. It gives a place that is
    // surely under the sheet.
    const milieu = avalancheBlocs()[3 * COLS + 7];
    expect(hauteurPlaques(milieu.x, milieu.z, 0)).toBeGreaterThan(0.3);
    vit(90);
    expect(vus(/^Vague avalanche/)).toEqual([]);
    // Once the slide is over, the slab adds no height to the ground at that same place.
    expect(hauteurPlaques(milieu.x, milieu.z, 0)).toBe(0);
    plaquesRegle({ volume: true });
  });

  test('blocks show while they roll, each on the snow or over it', () => {
    blocsVusInstalle();
    pose(15, 400);
    avalancheDeclenche(15);
    vit(2);
    const lieu = new Vector3();
    const pose4 = new Matrix4();
    // Height of each drawn instance above the ground as it is drawn, not above the raw elevation,
    // since a gap would show against the former.
    const hauts = vus(/^avalanche\d/).flatMap((m) =>
      Array.from({ length: m.count }, (_, k) => {
        m.getMatrixAt(k, pose4);
        lieu.setFromMatrixPosition(pose4);
        return lieu.y - hDessineXZ(lieu.x, lieu.z);
      }),
    );
    // Two pieces of three.
    expect(hauts).toHaveLength(85);
    // A block may sink 2 cm at most and rise less than half a metre.
    expect(Math.min(...hauts)).toBeGreaterThan(-0.02);
    expect(Math.max(...hauts)).toBeLessThan(0.5);
    avalancheArme();
    // Arming again takes the blocks out of sight at once.
    expect(vus(/^avalanche\d/)).toEqual([]);
  });
});

test('clumps fall, lie in the way for a while and leave nothing behind', () => {
  const avant = OBSTACLES.length;
  const [u0, v0] = [0.6, 0.55];
  // A fall of one second over 0.004 of the map along `u`. Both clumps share it; `b` starts half a
  // second later.
  const lieu = { u0, v0, u1: u0 + 0.004, v1: v0, dur: 1, hop: 1.5, rot: { x: 3, y: 0, z: 1 } };
  const [a, b] = [new Object3D(), new Object3D()];
  // Gives both clumps a parent, so that the end of the test can see them taken out of it.
  new Object3D().add(a, b);
  neigeTombe({ m: a, R: 0.5, ...lieu, boss: true });
  neigeTombe({ m: b, R: 0.3, ...lieu, attente: 0.5 });
  // The sled is far off and not started, so it plays no part here.
  pose(15, 2000);
  lugeEcrite.started = false;
  vit(0.4);
  // At 0.4 s `a` is in the air and `b` still waits; nothing lies in the way yet.
  expect([a.visible, b.visible, OBSTACLES.length]).toEqual([true, false, avant]);
  expect(a.position.y).toBeGreaterThan(hU(enCarte(a.position.x), v0) + 0.3);
  // Kept to see that the grid is replaced when an obstacle is added: whoever holds the old one
  // wouldn't find the clump.
  const grille = obGrid;
  vit(0.7);
  // At 1.1 s `a` has landed and is an obstacle, while `b` is still falling until 1.5 s.
  expect([OBSTACLES.length - avant, obGrid === grille]).toEqual([1, false]);
  expect(playDistant).toHaveBeenCalledTimes(1);
  const traces: number[] = [];
  // Collects the radius of each block that would mark the snow: only `a`, with 0.5, lies there.
  contexteTraces.blocs?.((_x, _z, rayon) => traces.push(rayon));
  expect(traces).toEqual([0.5]);
  // Another obstacle comes meanwhile: it stays.
  const autre = { u: 0.1, v: 0.1, rad: 1 };
  OBSTACLES.push(autre);
  vit(SNOWFALL_LIFE + 3);
  // The clump must take out its own entry and not simply the last one, which by now belongs to
  // another.
  expect(OBSTACLES.slice(avant)).toEqual([autre]);
  expect([a.parent, b.parent]).toEqual([null, null]);
  OBSTACLES.pop();
});

describe('stones of former days', () => {
  // These settings are shared objects, so the laws that a test switches are put back after each
  // one.
  afterEach(() => {
    Object.assign(PIERRES, { DEPASSEMENT: true, PHYSIQUE: true, BALLES: true });
    COULANTES.PASSAGE = false;
    pierresAllure(null);
  });

  /** Somebody rides down through the slab of corridor 15 at 15 m/s, and lets its stones go. */
  function passe() {
    const p = plaquePour(15)!;
    const passage = { x: p.x, z: p.z, dx: p.dx, dz: p.dz, v: 15 };
    // The former stones are called up before the release, which is what sets them going.
    pierresAnciennes();
    avalancheDeclenche(15, { hit: passage, passage });
    const pierres = avalanchePierresObstacles();
    /** Where a stone is, along his way and to its right. */
    const place = (k: number): [avant: number, cote: number] => {
      const [x, z] = [pierres[k].x - p.x, pierres[k].z - p.z];
      // The first figure is the way covered along his direction, the second the offset to his
      // right. For someone heading toward +z the second is -x, as with the rumbles above.
      return [x * p.dx + z * p.dz, z * p.dx - x * p.dz];
    };
    return { pierres, place };
  }

  test('flow and hop down with the snow until they lie still', () => {
    PIERRES.PHYSIQUE = false;
    const { pierres } = passe();
    // Ground heights at the start, kept because the stones move from here on.
    const hauts = pierres.map((b) => hDessineXZ(b.x, b.z));
    let vite = 0;
    for (let k = 0; k < 30; k++) {
      vit(1);
      vite = Math.max(vite, ...pierres.map((b) => b.v));
    }
    // Equal, not just below: some stone reaches the top speed and none goes over it.
    expect(vite).toBe(COULANTES.V_MAX);
    for (const [k, b] of pierres.entries()) {
      // After 30 s each stone lies still, has bounced at least ten times and is more than 15 m
      // lower than it began.
      expect(b.arret).toBeGreaterThan(0);
      expect(b.bonds).toBeGreaterThan(9);
      expect(hauts[k] - hDessineXZ(b.x, b.z)).toBeGreaterThan(15);
    }
  });

  test('thrown at his way, they are there when he could be', () => {
    PIERRES.PHYSIQUE = false;
    COULANTES.PASSAGE = true;
    const { place } = passe();
    vit(4.3);
    const [avant, cote] = place(1);
    // The rider covers 15 * 4.3 = 64.5 m in that time. The stone is expected at that distance
    // times `PASSAGE_ELAN`, about 2 m to his right.
    expect(Math.abs(avant - 15 * COULANTES.PASSAGE_ELAN * 4.3)).toBeLessThan(1);
    expect(cote).toBeCloseTo(2, 0);
  });

  test('by their own law, one starts from where he comes by', () => {
    PIERRES.DEPASSEMENT = false;
    const { place } = passe();
    vit(1.2);
    const [avant, cote] = place(3);
    // After 1.2 s the rider is 18 m further on; this stone must be within 4 m of him.
    expect(Math.hypot(avant - 15 * 1.2, cote)).toBeLessThan(4);
  });
});
