// Rock that sleeps: the rule, the painted mask with its lip of snow, and the bare edge of the ground.
import { DataUtils } from 'three';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import {
  installeRocheBord,
  regleRocheBord,
  rocheBordCarteMaj,
  rocheBordPoints,
  rocheBordSuit,
  sondeRocheBord,
} from '../hors-jeu/roche-bord';
import { rocheBordCarte } from '../hors-jeu/roche-bord-carte';
import {
  type PointRoche,
  rocheAngleEffectif,
  rochePart,
  solFalaises,
} from '../hors-jeu/roche-regle';
import { rubanCoupe, rubanSegments } from '../hors-jeu/roche-ruban';
import { creeMatiereNeige } from '../neige/neige-terrain';

// Only the reading of pixels is replaced, the module's other exports stay real; `charge` decides
// what `litPixels` answers.
vi.mock('../../terrain/hauteurs/image-hauteurs', async (original) => ({
  ...(await original<object>()),
  litPixels: vi.fn(),
}));

// Steepness alone is not enough: at 80° a hollow has no rock, a cliff of 6.5 m has half and one of
// 5 m none. In the last row the real slope of 40° wins over the 80° that the bonus gives.
test.each<[string, PointRoche, number]>([
  ['a full ridge of 40°', { penteDeg: 40, courbure: 0.13 }, 0],
  ['an even wall of 62°', { penteDeg: 62 }, 0.9446],
  ['a wall of 62° that bulges', { penteDeg: 62, courbure: 0.002 }, 1],
  ['an even wall of 61°', { penteDeg: 61 }, 0.4723],
  ['a hollow of 80°', { penteDeg: 80, courbure: -0.012 }, 0],
  ['a low cliff', { penteDeg: 80, courbure: 0.01, falHauteurM: 6.5 }, 0.5],
  ['a step', { penteDeg: 80, courbure: 0.01, falHauteurM: 5 }, 0],
  ['gentle ground lifted by its bonus', { penteDeg: 80, penteReelleDeg: 40, courbure: 0.01 }, 0],
])('rock on %s', (_nom, point, part) => {
  expect(rochePart(point)).toBeCloseTo(part, 4);
  // With ridge and accent off nothing is added to the angle, so even the last row keeps its 80°.
  expect(rocheAngleEffectif({ ...point, arete: false, accent: false })).toBe(point.penteDeg);
});

test('a wall is measured from its foot to its top, and never around the end of a row', () => {
  const n = 6;
  // Rows of 2 m; the wall stands in columns 2 to 4 and rises to the east, then falls to row ends.
  const hauteurs = [0, 0, 4, 10, 16, 16];
  const pos = Array.from({ length: n * n }, (_, k) => [2 * (k % n), hauteurs[k % n], 0]).flat();
  const raide = Math.cos((70 * Math.PI) / 180);
  // The y of a normal is the cosine of the slope: 1 is flat, 0.5 is 60°, `raide` is 70°. Columns 2
  // to 4 are thus the steep ones.
  const nrm = Array.from({ length: n * n }, (_, k) => {
    const y = [1, 1, raide, 0.5, raide, 1][k % n];
    return [0, y, 0];
  }).flat();
  const { h, top, parois, coupees } = solFalaises(pos, nrm, n);
  // The second row: each point of the wall carries the whole rise, 16 - 4 = 12 m, and not its own
  // share of it.
  expect([...h.subarray(n, 2 * n)]).toEqual([0, 0, 12, 12, 12, 0]);
  // Column 3 itself slopes 60°, but gets the 70° of the steepest points in its wall.
  expect(top[n + 3]).toBeCloseTo(70, 3);
  expect([parois, coupees]).toEqual([3 * n, 0]);
  expect(solFalaises(pos, nrm, n, 34, 1).coupees).toBeGreaterThan(0);
});

// ---- painted rock ----

let peinte: typeof import('../hors-jeu/roche-peinte');
/** Pixels of the last image that was encoded, in place of the browser's own PNG. */
let image: { n: number; d: Uint8ClampedArray } | null;

beforeEach(async () => {
  // Gives each test a new instance of the mask module; strokes of the test before would otherwise
  // still be in its channels.
  vi.resetModules();
  vi.spyOn(console, 'log').mockReturnValue();
  vi.spyOn(console, 'warn').mockReturnValue();
  image = null;
  const toile = {
    width: 0,
    getContext: () => ({
      createImageData: (n: number) => ({ data: new Uint8ClampedArray(4 * n * n) }),
      // The size is read from the canvas at this moment, so the canvas must have its width before
      // the pixels are put on it.
      putImageData: ({ data }: ImageData) => void (image = { n: toile.width, d: data }),
    }),
    toDataURL: () => 'data:image/png;base64,',
  };
  vi.stubGlobal('document', { createElement: () => toile });
  peinte = await import('../hors-jeu/roche-peinte');
});
afterEach(() => {
  vi.unstubAllGlobals();
  vi.restoreAllMocks();
});

/**
 * Plays one answer of the server: pixels, null for no image, or an Error for one that cannot be
 * read. `statut` is what `fetch` reports. The image module is imported here, after the reset, and
 * the switch is set before loading starts.
 */
async function charge(lu: typeof image | Error, statut = 404): Promise<void> {
  vi.mocked((await import('../../terrain/hauteurs/image-hauteurs')).litPixels).mockImplementation(
    async () => {
      if (lu instanceof Error) throw lu;
      return lu;
    },
  );
  vi.stubGlobal('fetch', async () => ({ status: statut }));
  peinte.reglages.ENABLE_ROCHE_PEINTE_CHARGE = true;
  await peinte.rochePeinteReady();
}

test('what is painted and wiped comes back as it was saved', async () => {
  await charge({ n: 64, d: new Uint8ClampedArray(4 * 64 * 64) });
  const m = 5000 / 64;
  // A pixel is 5000 / 64 = 78.125 m wide and the brush reaches ten of them from the centre of
  // pixel 32: pixel 37 is filled, pixel 43, eleven away, is untouched.
  expect(peinte.rochePeinteBrosse(32.5 / 64, 32.5 / 64, 10 * m, 1)).toBeGreaterThan(0);
  const { amt, gom, n } = peinte.rochePeinteCanal();
  const pixel = (i: number) => [amt![32 * n + i], gom![32 * n + i]];
  expect([pixel(32), pixel(37), pixel(43)]).toEqual([
    [255, 0],
    [255, 0],
    [0, 0],
  ]);
  // All under this smaller brush is at 255 already, so no value changes.
  expect(peinte.rochePeinteBrosse(32.5 / 64, 32.5 / 64, m, 1)).toBe(0);
  // A radius of 0.1 m is far less than a pixel, yet the one under the brush must still be wiped:
  // its paint goes to 0 and its wipe channel to 255.
  peinte.rochePeinteBrosse(32.5 / 64, 32.5 / 64, 0.1, -1);
  expect(pixel(32)).toEqual([0, 255]);
  // Half way between a wiped pixel and a painted one.
  expect(peinte.rochePeinteAt(33 / 64, 32.5 / 64)).toBeCloseTo(0.5);
  peinte.rochePeinteEncode();
  // The corner pixel is unpainted and must be opaque all the same, since a canvas loses colour
  // under transparent pixels.
  expect([image?.n, image?.d[3]]).toEqual([64, 255]);
  const [avant, avantG, peints] = [amt!.slice(), gom!.slice(), peinte.rochePeinteCompte()];

  // The new instance knows nothing of the strokes, so whatever matches below has come through the
  // encoded image.
  vi.resetModules();
  peinte = await import('../hors-jeu/roche-peinte');
  await charge(image);
  expect(peinte.rochePeinteCanal()).toEqual({ amt: avant, gom: avantG, n: 64 });
  expect(peinte.rochePeinteCompte()).toBe(peints);
});

test('a mountain without painted rock starts with an empty mask', async () => {
  // A status of 404 means that there is no file to lose: the mask starts blank at its default size
  // and may be painted.
  await charge(null);
  expect([peinte.rochePeinteCanal().n, peinte.rochePeinteCompte()]).toEqual([peinte.ROP_N, 0]);
});

// The first case calls `rochePeinteReady` without `charge`, so the switch keeps its default.
// Unlike a 404, a 500 or a damaged image may hide an existing mask: the brush must then do nothing
// and the encoder must throw, or a blank mask could replace it.
test.each<[string, () => Promise<void>]>([
  ['is switched off', async () => peinte.rochePeinteReady()],
  ['the server fails', () => charge(null, 500)],
  ['the image is damaged', () => charge(new Error('illisible'))],
])('when the mask %s, nothing can be saved over it', async (_nom, prepare) => {
  await prepare();
  expect(peinte.rochePeinteBrosse(0.5, 0.5, 50, 1)).toBe(0);
  expect(peinte.rochePeinteAt(0.5, 0.5)).toBe(0);
  expect(() => peinte.rochePeinteEncode()).toThrow('refusé');
});

test('the lip of snow runs around each painted place, and leaves the snow between them joined', () => {
  const N = 8;
  const amt = new Uint8Array(N * N);
  amt[3 * N + 3] = 255;
  const losange = rubanSegments(undefined, { amt, n: N });
  expect(losange).toHaveLength(4);
  for (const { u0, v0, nu, nv } of losange) {
    const [du, dv] = [u0 - 3.5 / N, v0 - 3.5 / N];
    // Every point on a side of the diamond has the same sum of distances along u and v, here 0.55
    // of a pixel from the centre of pixel 3.
    expect(Math.abs(du) + Math.abs(dv)).toBeCloseTo(0.55 / N, 6);
    // The normal points out of the painted place, toward the snow.
    expect(du * nu + dv * nv).toBeGreaterThan(0);
  }
  // Two places that touch by a corner: no edge crosses the cell between them.
  amt[4 * N + 4] = 255;
  expect(rubanSegments(undefined, { amt, n: N })).toHaveLength(8);
  // A mask that is painted throughout has no border, and a missing one has no paint: neither gets
  // a lip.
  expect(rubanSegments(undefined, { amt: new Uint8Array(N * N).fill(255), n: N })).toEqual([]);
  expect(rubanSegments(undefined, { amt: null, n: 0 })).toEqual([]);
  const [pied, , crete, fond] = rubanCoupe(0.3, 0.6);
  expect([pied.y, crete.d, fond.d]).toEqual([0, 0, 0]);
  // The last point lies straight below the crest, 1.35 times its height down, so it ends 0.35 of
  // that height under the foot's level and leaves no gap there.
  expect(crete.y - fond.y).toBeCloseTo(1.35 * crete.y);
});

// ---- edge of bare rock ----

/** Flat in the west; in the east it rises at 45°. */
const mur = (u: number): number => Math.max(0, 5000 * (u - 0.5));

test('the picture of the slopes is smooth, and its gradient leads to the steeper side', () => {
  const zone = { x: 0, z: 0, r: 60, fondu: 20 };
  const { tex, cadre, mesure } = rocheBordCarte(mur, 5000, zone, 35, 2, () => 1);
  // The square reaches 100 m each way from the middle; at one sample every 2 m its 200 m need 101
  // samples a side.
  expect(cadre.toArray()).toEqual([-100, -100, 200, 101]);
  const px = tex.image.data as Uint16Array;
  // Reads the row through z = 0: sample 50 is the middle, and x in metres is halved to count
  // samples.
  const lu = (x: number) =>
    [0, 1, 2, 3].map((c) => DataUtils.fromHalfFloat(px[4 * (50 * 101 + 50 + x / 2) + c]));
  expect(lu(-60)).toEqual([0, 0, 0, 1]);
  expect(lu(60)[0]).toBeCloseTo(45, 1);
  // The slope jumps from 0° to 45° at x = 0; smoothing leaves a value between them there. The next
  // two channels are the gradient: positive toward the east, and 0 along z, where nothing changes.
  expect(lu(0)[0]).toBeGreaterThan(15);
  expect(lu(0)[0]).toBeLessThan(30);
  expect(lu(0)[1]).toBeGreaterThan(1);
  expect(lu(0)[2]).toBe(0);
  // Only the eastern half is steeper than 35°, hence a share just under one half.
  expect(mesure.raide_m2 / 200 ** 2).toBeCloseTo(0.48, 1);
});

test('rock can be tuned while one looks, and all that follows it has the same', () => {
  const sol = creeMatiereNeige();
  expect([rocheBordSuit(sol), sondeRocheBord(sol)]).toEqual([false, { greffee: false }]);
  expect(rocheBordCarteMaj(sol, mur, 5000)).toMatchObject({ ok: false });
  expect(installeRocheBord(sol, { zone: { x: 0, z: 0, r: 100 } })).toBe(true);
  const crochet = sol.onBeforeCompile;
  expect(installeRocheBord(sol)).toBe(true);
  // A second installation keeps the same hook; a new one on top would put the rock into the shader
  // twice.
  expect(sol.onBeforeCompile).toBe(crochet);
  expect(sondeRocheBord(sol)).toMatchObject({
    pierre: '#484747',
    meme_couleur_que_les_rochers: true,
    carte: 'pas encore calculée',
    zone: { x: 0, z: 0, rayon_m: 100 },
  });
  const plaque = creeMatiereNeige();
  // `plaque` is given no reference to `sol`: what it follows is held by the module, which is why
  // nothing could be followed before the installation above.
  expect(rocheBordSuit(plaque)).toBe(true);
  const regle = { angle: '50', ombre: 'forte', actif: false, albedo: [1, 0, 0] };
  regleRocheBord(sol, regle);
  // Set on `sol`, read on `plaque`: the text '50' has become a number, 'forte' a strength of 0.65,
  // and the colour shares a hex code.
  expect(sondeRocheBord(plaque)).toMatchObject({
    angle: 50,
    ombre: 0.65,
    actif: false,
    pierre: '#ff0000',
    objets_qui_suivent: 1,
  });
  expect(rocheBordCarteMaj(plaque, mur, 5000)).toMatchObject({ ok: false });
  // The wall rises at 45° and the angle is now 50°, so no area counts as steep. Only the ground
  // may compute the map; the follower was refused.
  expect(rocheBordCarteMaj(sol, mur, 5000)).toMatchObject({ ok: true, raide_m2: 0 });
});

test('the edge is sought where the snow lets go now', () => {
  const sol = creeMatiereNeige();
  installeRocheBord(sol, { zone: { x: 0, z: 0, r: 1000 } });
  // A bowl: the farther from the middle, the steeper.
  const cuvette = (u: number, v: number): number =>
    ((u - 0.5) ** 2 + (v - 0.5) ** 2) * 5000 ** 2 * 0.0006;
  // The bowl's height is 0.0006 r², so its slope is 0.0012 r: 35° is reached about 583 m from the
  // middle and 45° about 833 m, both inside the zone of 1000 m.
  const distance = (angle: number): number => Math.tan((angle * Math.PI) / 180) / 0.0012;
  for (const angle of [35, 45]) {
    // The angle changes without a new installation, so an edge remembered from 35° would miss the
    // second circle by some 250 m.
    regleRocheBord(sol, { angle });
    const points = rocheBordPoints(sol, cuvette, 5000, 5);
    expect(points).toHaveLength(5);
    for (const { x, z } of points) {
      expect(Math.abs(Math.hypot(x, z) - distance(angle))).toBeLessThan(50);
    }
  }
});
