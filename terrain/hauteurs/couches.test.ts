/*
 * Checks the ground that play reads: a baked grid, then the layers laid over it, from the horizon,
 * pistes and painted offsets to placed shapes and sectors. Tests inject small grids or lists in
 * place of files, then read heights back through `elevAt` or through the layer's own function. The
 * injected data is module state shared by the whole file, so `afterEach` empties it. Positions are
 * given in metres from the summit and turned into map coordinates by `u`.
 */
import { afterEach, describe, expect, test, vi } from 'vitest';
import type { objetPose } from '../../etat/etat-objets';
import { formeNouvelle, type formeRelief, formesInjecte, formesSur } from '../formes/formes-relief';
import { genFeatures } from '../formes/terrain-features';
import { setSolLissage, solInjecte } from '../hors-jeu/sol-lisse';
import type { TracePiste } from '../pistes/pistes';
import { decorAsset, decorExperiments } from '../secteurs/decors-experimentaux';
import { ajouteSecteur, decodeGrille } from '../secteurs/secteur-relief';
import { elevAt, setCuisson } from './elevation';
import { montFondInjecte } from './mont-fond';
import { reliefPistesTrace } from './relief-pistes';
import { reliefPistesCuitInjecte } from './relief-pistes-cuit';
import {
  retoucheAt,
  retoucheEfface,
  retoucheInjecte,
  retoucheOctets,
  retouchePinceau,
} from './retouche';
import { type FicheSol, solCuit, solMetres, solParam } from './sol';
import { reliefPistesDeltaAuteur, solCouches } from './sol-couches';

/**
 * The inner 2500 m take 0.72 of the parameter range and the rest runs out to 11500 m. Injected
 * heights aren't held to `lo` and `hi`: the slope below stands near 5000 and reads back as such.
 */
const FICHE: FicheSol = {
  world: 5000,
  half: 2500,
  outer: 11500,
  core: 0.72,
  expo: 1.7,
  lo: 0,
  hi: 1400,
};

/** A baked slope that falls by 0.2 along x and leans by 0.3 along z. */
function poseVersant(): void {
  // Samples aren't evenly spaced in metres, so each index goes through `solMetres` first; the
  // plane is then linear in metres, and expected heights can be worked out by hand.
  const n = 256;
  const d = new Float32Array(n * n);
  for (let j = 0; j < n; j++) {
    for (let i = 0; i < n; i++) {
      const x = solMetres(-1 + (2 * i) / (n - 1), FICHE);
      const z = solMetres(-1 + (2 * j) / (n - 1), FICHE);
      d[j * n + i] = 5000 - 0.2 * x + 0.3 * z;
    }
  }
  solInjecte(d, n, FICHE);
}

// Without this, a grid left by one test would replace the recipe in the next, and a bake mode left
// on would hide the baked ground. The smoothing width isn't reset here, so the test that sets it
// puts it back to 0.
afterEach(() => {
  solInjecte(null, 0, FICHE);
  montFondInjecte(null, 0, 0);
  retoucheInjecte(null, 2048);
  reliefPistesCuitInjecte(null, 0, 0);
  reliefPistesTrace([]);
  formesInjecte([]);
  setCuisson(false);
});

/**
 * Serves for both axes: 0 m gives 0.5, 2500 m gives 1.
 */
const u = (x: number): number => x / 5000 + 0.5;

test('the baked stretch is the one of the mesh, both ways', () => {
  for (const m of [-11500, -2600, 0, 2500, 2600, 9000]) {
    expect(solMetres(solParam(m, FICHE), FICHE)).toBeCloseTo(m, 6);
  }
  expect([solParam(2500, FICHE), solParam(11500, FICHE)]).toEqual([0.72, 1]);
});

test('a ground that a tool hands in is smoothed as wide as asked, and only then', () => {
  const n = 256;
  // Metres per sample in the inner part: 5000 / (0.72 × 256), about 27.1.
  const pixel = 5000 / (0.72 * n);
  const d = new Float32Array(n * n);
  const [centre, coin] = [128 * n + 128, 0];
  d[centre] = d[coin] = 100;
  // A negative width, a text and 0 all mean no smoothing: the very same array is installed, not a
  // copy.
  for (const largeur of [-5, 'x', 0]) {
    setSolLissage(largeur);
    solInjecte(d, n, FICHE);
    expect(solCuit()?.d).toBe(d);
  }
  const dit = vi.spyOn(console, 'log').mockReturnValue();
  setSolLissage(2 * pixel);
  // The width counts at the moment of injection; setting it to 0 afterwards leaves the smoothed
  // grid in place.
  solInjecte(d, n, FICHE);
  setSolLissage(0);
  dit.mockRestore();
  const { d: lisse } = solCuit()!;
  // Smoothing writes to another array and leaves the caller's grid as it was.
  expect(d[centre]).toBe(100);
  // A bell of two pixels, cut at five.
  const cloche = (k: number): number => Math.exp(-(k ** 2) / 8);
  const somme = [-5, -4, -3, -2, -1, 0, 1, 2, 3, 4, 5].reduce((s, k) => s + cloche(k), 0);
  // The bell acts along rows and columns in turn, hence the square: the sum is about 4.99, so the
  // peak of 100 drops to about 4.02.
  expect(lisse[centre]).toBeCloseTo(100 / somme ** 2, 4);
  expect(lisse[centre + 3 * n - 2]).toBeCloseTo((100 * cloche(3) * cloche(2)) / somme ** 2, 4);
  expect(lisse[centre + 6]).toBe(0);
  // Beyond an edge the edge goes on.
  const bord = [0, 1, 2, 3, 4, 5].reduce((s, k) => s + cloche(k), 0) / somme;
  // At the corner, the sample and the five beyond the edge all read 100: a share of 0.60 on each
  // axis, so about 36 remains.
  expect(lisse[coin]).toBeCloseTo(100 * bord ** 2, 4);
});

test('play reads the baked ground, a bake reads the recipe', () => {
  genFeatures();
  // Read before any ground is injected, so this is the recipe. The exact match at the end also
  // needs the play layers to add nothing at the summit.
  const recette = elevAt(0.5, 0.5);
  poseVersant();
  expect(elevAt(u(1000), u(400))).toBeCloseTo(5000 - 200 + 120, 1);
  setCuisson(true);
  expect(elevAt(0.5, 0.5)).toBe(recette);
});

test('the horizon only raises the ground, and only beyond the villages', () => {
  poseVersant();
  montFondInjecte(new Float32Array(16).fill(9000), 4, 17480);
  // 2500 m is radius 1, short of `MF_R0`, so the horizon has no weight. At 2950 m the radius is
  // 1.18 and the weight (1.18 - 1.04) / 0.28 = 0.5, halfway between 4410 and 9000.
  expect(elevAt(u(2500), 0.5)).toBeCloseTo(4500, 0);
  expect(elevAt(u(2950), 0.5)).toBeCloseTo((4410 + 9000) / 2, -1);
  montFondInjecte(new Float32Array(16).fill(10), 4, 17480);
  expect(elevAt(u(2950), 0.5)).toBeCloseTo(4410, 0);
});

test('a piste is drawn level across, along its height, and not at the summit', () => {
  poseVersant();
  const piste = [
    [-1500, 900, 44],
    [1500, 900, 44],
  ] as TracePiste;
  reliefPistesTrace([piste]);
  const delta = (x: number, z: number): number => reliefPistesDeltaAuteur(u(x), u(z), 5000);
  expect(delta(0, 900)).toBeCloseTo(0, 2);
  // The ground leans by 0.3 across the piste; 15 m off its line that is 4.5 m, of which 70 % is
  // taken away. The sign turns on the other side, and 60 m off nothing changes.
  expect(delta(0, 915)).toBeCloseTo(-0.7 * 0.3 * 15, 2);
  expect(delta(0, 885)).toBeCloseTo(0.7 * 0.3 * 15, 2);
  expect(delta(0, 960)).toBe(0);
  expect(delta(-1499, 915)).toBeCloseTo(0, 1);
  reliefPistesTrace([piste.map(([x, z, w]) => [x, z - 900, w])]);
  // The piste now runs through the summit, where the ground stays untouched.
  expect(delta(100, 15)).toBe(0);
  // Without baked ground no piste is flattened, even when its image is there.
  reliefPistesCuitInjecte(new Int16Array(16).fill(32767), 4, 32);
  // Full-scale samples with a scale of 32 add 32 m to the 100 passed in.
  expect(solCouches(100, 0, 0.5, 0.5, 5000)).toBe(132);
  solInjecte(null, 0, FICHE);
  expect(solCouches(100, 0, 0.5, 0.5, 5000)).toBe(100);
});

test('painted offsets stay in range, can be erased and survive their image', () => {
  // 1.22 m is half of a 5000 / 2048 m pixel, so the brush is centred on pixel 1024, 1024. The 50
  // asked for is held to 30.
  retouchePinceau(u(1.22), u(1.22), 0.01, 50);
  const peint = retoucheAt(u(1.22), u(1.22));
  expect(peint).toBeGreaterThan(29);
  expect(peint).toBeLessThanOrEqual(30.01);
  const px = retoucheOctets();
  const k = 4 * (1024 * 2048 + 1024);
  expect([px[k], px[k + 1], px[0], px[1]]).toEqual([255, 255, 128, 0]);
  retoucheEfface(u(1.22), u(1.22), 0.02, 1);
  expect(Math.abs(retoucheAt(u(1.22), u(1.22)))).toBeLessThan(0.1);
  // An image without paint reads half a step off zero everywhere: that is no paint.
  retoucheInjecte(new Float32Array(16).fill(30 / 65535), 4);
  expect(retoucheAt(0.5, 0.5)).toBe(0);
});

describe('placed shapes', () => {
  // Height at `a`, `b` metres from the centre of the map, where the shapes below stand, over flat
  // ground at `h`.
  const sur = (a: number, b: number, h = 0): number => formesSur(h, u(a), u(b), 5000);

  // Each point is x, z and the expected height over ground at 0. The last two rows guard bad
  // input: an unknown type still raises 4 m, while a size that isn't finite adds nothing.
  test.each<[string, Partial<formeRelief>, [number, number, number][]]>([
    [
      'bosse',
      {},
      [
        [28, 8, 4],
        [34, 0, 2],
        [40, 0, 0],
        [34, 14, 0.83],
        [0, 20, 0],
      ],
    ],
    [
      'face',
      {},
      [
        [-50, 0, 0],
        [-40, 0, 3.54],
        [0, 0, 0],
        [30, 0, -5.94],
      ],
    ],
    [
      'replat',
      { cible: 300, h: 5 },
      [
        [0, 0, 305],
        [70, 0, 0],
      ],
    ],
    ['inconnu', {}, [[0, 0, 4]]],
    ['bosse', { lx: Number.NaN, h: Infinity }, [[0, 0, 0]]],
  ])('%s %j', (type, champs, points) => {
    formesInjecte([{ ...formeNouvelle(type, 0.5, 0.5), ...champs }]);
    for (const [a, b, h] of points) expect(sur(a, b)).toBeCloseTo(h, 2);
  });

  test('a flat levels what came before it, and anything but a list is none', () => {
    const bosse = formeNouvelle('bosse', 0.5, 0.5);
    formesInjecte([bosse, formeNouvelle('replat', 0.5, 0.5, 12)]);
    // Shapes act in list order: the flat comes last, so its level of 12 replaces both the ground
    // at 3 and the bump.
    expect(sur(0, 0, 3)).toBe(12);
    for (const lu of [null, 'x', { formes: 3 }, [null, 4]]) expect(formesInjecte(lu)).toEqual([]);
    expect(sur(0, 0, 3)).toBe(3);
  });
});

describe('sectors', () => {
  test('a grid acts inside its box and passes through its nodes', () => {
    const grille = decodeGrille(btoa(String.fromCharCode(0, 0, 0x38, 0xff, 0, 0, 0, 0, 0, 0)), 4);
    expect(Array.from(grille.slice(0, 3))).toEqual([0, -2, 0]);
    const boite = { x0: 0, x1: 12, z0: -4, z1: 8, pas: 4, n: 4 };
    // Four nodes, 4 m apart, span 12 m. The point at x 4 sits on the second node of the first row,
    // worth -2, so 10 becomes 8; a millimetre beyond the edge it stays 10.
    expect(ajouteSecteur(10, u(4), u(-3.999), 5000, boite, grille)).toBeCloseTo(8, 2);
    expect(ajouteSecteur(10, u(4), u(-4.001), 5000, boite, grille)).toBe(10);
  });

  test('a file that has taken over a sector keeps its own objects', () => {
    // Sector names without repeats, in the order in which they first appear.
    const secteurs = (objets: objetPose[], edites?: unknown): string =>
      [...new Set(decorExperiments(objets, edites).map((o) => o.secteur))].join(' ');
    expect(secteurs([])).toBe('crete-alpage carriere lisiere-cirque lisiere-alpage');
    expect(secteurs([], ['carriere', 'lisiere-alpage'])).toBe('crete-alpage lisiere-cirque');
    // One object of its own is enough for a sector to count as taken over, even without a list of
    // edited sectors.
    const sien = { t: 'tree', u: 0.5, v: 0.5, secteur: 'crete-alpage' };
    expect(decorExperiments([sien]).filter((o) => o.secteur === 'crete-alpage')).toEqual([sien]);
    expect(
      decorExperiments([{ t: 'glb:Alpage-12-BATIMENT.glb', u: 0, v: 0 }], [])[0].t,
    ).not.toMatch(/alpage-12/i);
    expect(decorAsset('./assets/img/Ombres/3.webp')).toBe('./assets/relief/img/Ombres/3.webp');
    expect(decorAsset('./assets/img/ink.png')).toBe('./assets/img/ink.png');
  });
});
