/*
 * Rides a sled along +z without a real canvas and checks the furrow, landing hollows, prints and
 * tiled pictures as numbers. `image` moves sled and view together and calls `updateTrace`, so a
 * list of metres is a whole ride, read back from `ppath` and `ppProf` or from the outlines that
 * `peintSillons` fills. Small fakes of the drawing context record only what a test asks for.
 * `banc` does the same for tiles and notes which square of the world each place last received. The
 * modules share their state between tests, so it is put back before each one.
 */
import { beforeEach, expect, test, vi } from 'vitest';
import { etatJeu } from '../../etat/etat-jeu';
import { lugeEcrite as e } from '../../etat/etat-luge';
import { etatVue } from '../../etat/etat-vue';
import { chocs } from '../gerbe/neige-atterrissage';
import { tracesInstalle } from './contexte';
import { empreinteContour, empreinteDims } from './empreinte';
import { etatEnfoncement } from './enfoncement';
import { pasPeints, pourChaquePasPermanent, semePasPermanents } from './pas-neige';
import { facteurPatinVirage, fusSillons, largeurTrait, peintSillons } from './sillons';
import { creeToile, majToile, oublieToile, type Toile, toileMarquee } from './toile';
import {
  jusquALaLuge,
  ppath,
  ppPenche,
  ppProf,
  reglages,
  seedSpawnTrace,
  updateTrace,
} from './trace-lugeur';
import { trkTraits } from './traces-neige';
import { peintChocs } from './traces-proches';
import { resetTrace } from './traces-remise';

/** A canvas that keeps the outline of each fill, with its colour. */
function feuille() {
  // Points are kept as the painter passes them, since `setTransform` does nothing here: this suits
  // code that draws straight in picture pixels.
  const fills: { couleur: string; points: [number, number][] }[] = [];
  let points: [number, number][] = [];
  const point = (x: number, y: number) => void points.push([x, y]);
  const g = {
    fillStyle: '',
    globalAlpha: 1,
    // A new array for each path: a fill holds on to its points, and emptying the old array would
    // wipe outlines already kept.
    beginPath: () => void (points = []),
    moveTo: point,
    lineTo: point,
    fill: () => void fills.push({ couleur: g.fillStyle, points }),
    closePath() {},
    clearRect() {},
    drawImage() {},
    save() {},
    restore() {},
    setTransform() {},
    fillRect() {},
    createLinearGradient: () => ({ addColorStop() {} }),
  };
  return { g: g as unknown as CanvasRenderingContext2D, fills };
}

let hauteur = 0;
// The function reads `hauteur` at each call, so a test changes the height by assigning the
// variable, without installing anything again.
tracesInstalle({ hauteurReliefU: () => hauteur });

/** Shows one image with the sled `m` metres along +z. */
function image(m: number): void {
  // The map is 5000 m wide and its middle, 0.5, is metre 0: `image(2)` puts the sled at 0.5004.
  etatVue.RX = e.rx = 0.5;
  etatVue.RZ = e.rz = 0.5 + m / 5000;
  updateTrace();
}

beforeEach(() => {
  hauteur = 0;
  Object.assign(e, { rx: 0.5, rz: 0.5, ryaw: 0, s: 0, carveLean: 0, airborne: false });
  Object.assign(e, { started: true, slide: null });
  etatVue.RYAW = 0;
  etatEnfoncement.sinkDamLisse = 0;
  etatJeu.paused = false;
  resetTrace();
});

/**
 * `ppath` holds x and z in turn, so odd indexes are z. A break in the line is NaN and survives the
 * rounding.
 */
const z = (): number[] => ppath.filter((_, i) => i % 2).map((m) => +m.toFixed(2));

// Seeding twice must leave the same nine points, 0.8 m apart. Then only 1.6 adds one: 1.4 is still
// too close to 0, and 2 is too close to 1.6.
test('a start lays a short line of two grooves behind the sled, and the ride goes on from it', () => {
  seedSpawnTrace();
  seedSpawnTrace();
  expect(z()).toEqual([-6.4, -5.6, -4.8, -4, -3.2, -2.4, -1.6, -0.8, 0]);
  expect(ppProf.filter(fusSillons)).toEqual([]);
  for (const m of [0, 1.4, 1.6, 2]) image(m);
  expect(z().slice(9)).toEqual([1.6]);
});

// The point at 2.7 is only 0.7 m after the one before, less than the usual spacing. It is there
// because the furrow must reach the last place on the snow. NaN then parts it from the landing at
// 12, so that no groove is drawn under the flight.
test('the furrow ends where the sled leaves the snow, and begins anew where it lands', () => {
  for (const m of [0, 2, 2.7]) image(m);
  e.airborne = true;
  for (const m of [3.4, 9]) image(m);
  e.airborne = false;
  for (const m of [12, 14, 16]) image(m);
  expect(z()).toEqual([0, 2, 2.7, Number.NaN, 12, 14, 16]);
  // From index 2 on come the depths at 2.7, at the break, which is skipped, and at 12, 14 and 16.
  // The landing adds `CHOC_GAIN` to the depth, and one point later only `CHOC_DECROIT` of that
  // gain is left.
  const [avant, , ...apres] = ppProf.slice(2);
  expect(apres[0]).toBeCloseTo(avant + reglages.CHOC_GAIN, 5);
  expect(apres[1]).toBeCloseTo(avant + reglages.CHOC_GAIN * reglages.CHOC_DECROIT, 5);
});

test.each<[string, () => void]>([
  ['on a rail just above the snow', () => Object.assign(e, { slide: {} })],
  ['on a roof', () => void (hauteur = 3)],
  ['in a pause', () => void (etatJeu.paused = true)],
])('no furrow %s', (_nom, monte) => {
  image(0);
  monte();
  for (const m of [2, 4, 6]) image(m);
  expect(z()).toEqual([0]);
});

// A step of 24 m still joins up and one of 26 m breaks the line, so the limit lies between the
// two.
test('a jump to another place is no furrow, and a long ride forgets its beginning', () => {
  for (const m of [0, 24, 50]) image(m);
  expect(z()).toEqual([0, 24, Number.NaN, 50]);
  // The modulo keeps the sled on the map: 2400 m is 0.98 of it. Once the line is full, two more
  // images must push out its oldest points, and the three arrays must stay in step, two numbers in
  // `ppath` for one in each of the others.
  for (let m = 52; ppProf.length < reglages.PP_MAX; m += 2) image(m % 2400);
  const debut = ppath.slice(0, 6);
  image(10);
  image(12);
  expect(ppath.slice(0, 2)).not.toEqual(debut.slice(0, 2));
  expect([ppath.length, ppPenche.length]).toEqual([2 * ppProf.length, ppProf.length]);
});

test('groomed snow keeps the runners up', () => {
  image(0);
  etatEnfoncement.sinkDamLisse = 1;
  image(2);
  expect(ppProf[0]).toBeGreaterThan(0.9);
  expect(ppProf[1]).toBeCloseTo(reglages.TRACE_PISTE_PROF, 5);
});

/** Lateral extent in metres of the rider's left and right grooves, 5 m along the line. */
function rainures() {
  // 20 m on 2000 pixels make 100 pixels per metre with x = 0 at pixel 1000, so pixel 1030 is 0.3
  // m. The red fills come right groove first, then left.
  const { g, fills } = feuille();
  jusquALaLuge(() => peintSillons(g, 0, 5, 20, 2000, g));
  return fills
    .filter((f) => f.couleur === 'rgb(255,0,0)')
    .map(({ points }) => {
      const x = points.map(([px]) => (px - 1000) / 100);
      return { de: Math.min(...x), a: Math.max(...x) };
    });
}

test('two grooves on groomed snow, one trench in powder', () => {
  etatEnfoncement.sinkDamLisse = 1;
  for (let m = 0; m < 10; m += 1.5) image(m);
  const [droite, gauche] = rainures();
  // Looking toward +z, +x is on the left.
  expect(gauche.de).toBeGreaterThan(0.28);
  expect(droite.a).toBeLessThan(-0.28);

  // Without this the grooves of the groomed ride would still be in the line and come out among the
  // fills.
  resetTrace();
  etatEnfoncement.sinkDamLisse = 0;
  for (let m = 0; m < 10; m += 1.5) image(m);
  const [d, g] = rainures();
  expect(g.de).toBeLessThan(d.a);
});

// 1.6 and 0.45 are the factors that `facteurPatinVirage` gives the loaded and the unloaded runner.
// Their ratio, about 3.56, holds whatever width both grooves share.
test('in a right turn the right runner carries the sled and digs wider', () => {
  etatEnfoncement.sinkDamLisse = 1;
  e.carveLean = 0.72;
  for (let m = 0; m < 10; m += 1.5) image(m);
  const [droite, gauche] = rainures();
  expect((droite.a - droite.de) / (gauche.a - gauche.de)).toBeCloseTo(1.6 / 0.45, 1);
});

// Two grooves merge between depths 0.55 and 1.05, half merged at 0.8. For the runners, equal signs
// widen the groove and opposite signs narrow it.
test('the laws of a furrow', () => {
  const [bourrelet, creux] = trkTraits(100);
  expect([0.55, 0.8, 1.05].map(fusSillons)).toEqual([0, expect.closeTo(0.5), 1]);
  expect(largeurTrait(creux, 0.4, 100)).toBeCloseTo(5.2, 1);
  expect(largeurTrait(creux, 2.8, 100, 0.66)).toBeCloseTo(95, 0);
  expect(largeurTrait(bourrelet, 2.8, 100)).toBeCloseTo(99.8, 0);
  expect([facteurPatinVirage(0, 1), facteurPatinVirage(-1, -1)]).toEqual([1, 1.6]);
  expect(facteurPatinVirage(1, -1)).toBeCloseTo(0.45);
});

test('a landing digs a drop, wider on the edge that took the shock', () => {
  const dims = empreinteDims(0.62, 1, 1.8, 1, 2.5);
  const points: [number, number][] = [];
  empreinteContour({ ...dims, lean: 1, asym: 0.45, amp: 0 }, (x, y) => points.push([x, y]));
  const [x, y] = [0, 1].map((k) => points.map((p) => p[k]));
  expect([Math.min(...x), Math.max(...x)]).toEqual([expect.closeTo(-0.692), expect.closeTo(1.73)]);
  expect(Math.max(...y) / -Math.min(...y)).toBeCloseTo(1.45 / 0.55, 1);
});

test('a landing digs deepest where the sled came down, toward the edge that took the shock', () => {
  let [dx, dz, kx, kz] = [0, 0, 1, 1];
  const fonds: number[][] = [];
  // Follows just enough of the transform to place the middle of each gradient in the picture. It
  // has no path methods, so it serves the smooth hollow only, not the one in steps.
  const g = {
    fillStyle: { x: 0, y: 0, rgb: '' },
    save() {},
    restore() {},
    // The sled looks toward +z, so that x ahead and y to the left are z and x.
    setTransform: (...m: number[]) => void ([dx, dz, kx, kz] = [m[4], m[5], 1, 1]),
    translate: (x: number, y: number) => void ([dx, dz] = [dx + y, dz + x]),
    scale: (x: number, y: number) => void ([kx, kz] = [y, x]),
    createRadialGradient: (x: number, y: number) => {
      // Only the last colour stop is kept, which is enough to tell the hollow from the green rim.
      const degrade = { x, y, rgb: '', addColorStop: (_: number, c: string) => (degrade.rgb = c) };
      return degrade;
    },
    fillRect() {
      const { x, y, rgb } = g.fillStyle;
      if (rgb.startsWith('rgba(255,0,255')) fonds.push([dx + kx * y, dz + kz * x]);
    },
  };
  for (const lean of [1, 0, -1]) {
    // A new object for each lean, not a changed one: `peintChocs` keeps the gradient by landing
    // and would reuse the first for all three.
    chocs.splice(0, 8, { x: 0, z: 0, yaw: 0, k: 1, elong: 2.5, lean, profondeur: 1, g: 1 });
    peintChocs(g as unknown as CanvasRenderingContext2D, 0, 0, 10, 1000);
  }
  chocs.length = 0;
  const [gauche, milieu, droite] = fonds.map(([x, z]) => [(x - 500) / 100, (z - 500) / 100]);
  for (const [, z] of [gauche, milieu, droite]) expect(Math.abs(z)).toBeLessThan(0.2);
  expect(milieu[0]).toBeCloseTo(0);
  expect(gauche[0]).toBeGreaterThan(0.4);
  expect(droite[0]).toBeCloseTo(-gauche[0]);
});

// The first call must find nothing laid yet, so no earlier test here may lay these prints. The
// three places, exact to 1 cm, catch a change in the sequence that a mere count would miss.
test('lasting prints are laid once, in the same place in every game', () => {
  vi.spyOn(console, 'log').mockImplementation(() => {});
  expect([semePasPermanents(), semePasPermanents()]).toEqual([11_520, 0]);
  const bottes: number[][] = [];
  const visite = (x: number, z: number, _yaw: number, _t: number, _op: number, f: number) =>
    f && bottes.push([x, z]);
  pourChaquePasPermanent(0, 0, 12, visite);
  expect(bottes).toHaveLength(19);
  for (const [x, z] of [
    [-6.7, 7.74],
    [-0.94, 0.47],
    [-0.86, 0.73],
  ]) {
    expect(bottes.some((b) => Math.hypot(b[0] - x, b[1] - z) < 0.01)).toBe(true);
  }
});

test('a fresh print fades and goes', () => {
  const p = { x: 1000, z: 1000, yaw: 0, dur: 14, op: 1, life: 0 };
  // The list may hold empty slots, hence the null. At 13.9 of 14 the print is already too faint to
  // count, and the 0 also shows that no lasting print lies in this window.
  tracesInstalle({ prints: [null, p] });
  const visible = (life: number) => {
    p.life = life;
    return pasPeints(feuille().g, 1000, 1000, 7, 256);
  };
  expect([visible(0), visible(13), visible(13.9)]).toEqual([1, 1, 0]);
  tracesInstalle({ prints: undefined });
});

/** Which square of the world each place of the picture shows, and how often tiles were painted. */
function banc(t: Toile) {
  // `majToile` paints a tile and then hands it over with its place, so `tuile` still names the
  // square just painted. The huge default budget lets one call finish its work.
  const montre = new Map<string, string>();
  const bilan = { peints: 0, marques: 1 };
  const va = (x: number, z: number, budget = 1e9) => {
    let tuile = '';
    bilan.peints = 0;
    majToile(
      t,
      x,
      z,
      (_g, cx, cz) => {
        bilan.peints++;
        tuile = `${cx},${cz}`;
        return bilan.marques;
      },
      budget,
      null as never,
      (_t, i, j) => montre.set(`${i},${j}`, tuile),
    );
  };
  /** What the shader reads at a point of the world. */
  const lit = (x: number, z: number) => {
    // Places repeat every `n` tiles, in both directions: with 10 m tiles and n = 4, metre -14.9
    // falls in place 2, as does metre 25.1.
    const place = (m: number) => Math.floor(((((m / t.cote) % t.n) + t.n) % t.n) + 1e-9);
    return montre.get(`${place(x)},${place(z)}`);
  };
  return { va, lit, bilan };
}

const COTE = { cote: 10, n: 4, autour: 2, ronde: 0, loin: false };

test('wherever the rider goes, each place around him shows its own snow', () => {
  const t = creeToile({ ...COTE, vif: true });
  const { va, lit, bilan } = banc(t);
  for (const [x, z] of [
    [1, 1],
    [8, -3],
    [-14, -9],
    [-900, 777],
  ]) {
    va(x, z);
    for (const dx of [-14.9, 0, 14.9]) {
      for (const dz of [-14.9, 0, 14.9]) {
        const centre = [x + dx, z + dz].map((m) => Math.floor(m / 10) * 10 + 5);
        expect(lit(x + dx, z + dz)).toBe(`${centre}`);
      }
    }
  }
  // Standing still, only the few tiles around the rider are painted again; once the picture is
  // forgotten, all 4 × 4 are.
  va(-900, 777);
  expect(bilan.peints).toBeLessThanOrEqual(4);
  oublieToile(t);
  va(-900, 777);
  expect(bilan.peints).toBe(16);
});

// A tile painted empty isn't copied. Marks that appear under the rider stay out of the coarse
// picture until he is in the next tile, at x = 13.
test('the coarse picture waits until the rider has left, and empty snow costs nothing', () => {
  const t = creeToile({ ...COTE, vif: false });
  const { va, lit, bilan } = banc(t);
  bilan.marques = 0;
  va(5, 5);
  expect(lit(5, 5)).toBeUndefined();
  bilan.marques = 1;
  va(5, 5);
  expect(bilan.peints).toBe(0);
  for (const x of [13, 13]) va(x, 5);
  expect(lit(5, 5)).toBe('5,5');
});

test.each([true, false])(
  'what falls far from the rider shows at once, whole (sharp: %s)',
  (vif) => {
    const t = creeToile({ ...COTE, vif });
    const { va, bilan } = banc(t);
    va(5, 5);
    va(5, 5);
    const repos = bilan.peints;
    // On the edge between two tiles; then beyond what the picture shows.
    toileMarquee(t, 10.2, -5, 0.5);
    // The first mark spans x from 9.7 to 10.7 and so touches two tiles. The second lies outside
    // the 40 m that the picture covers and must cost nothing: hence `repos + 2`, and `repos` again
    // on the next image.
    toileMarquee(t, 65, 5, 0.5);
    va(5, 5);
    expect(bilan.peints).toBe(repos + 2);
    va(5, 5);
    expect(bilan.peints).toBe(repos);
  },
);
