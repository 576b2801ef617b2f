/*
 * Runs the walk along piste edges, the seeded nets, the snow guns, the pennants and the fences on
 * made-up straight pistes, so expected places can be worked out by hand. Both ground heights are
 * replaced: the drawn one is flat at 100, the measured one steps to 101 past z = 900. Walk, guns
 * and fences get their traces as arguments, whereas the nets read those handed to `pistesPose` and
 * leave their result in the global `OBSTACLES`. That list and the gun settings outlive a test, so
 * they are emptied or put back around the tests that touch them.
 */
import { Vector3 } from 'three';
import { beforeAll, beforeEach, describe, expect, onTestFinished, test, vi } from 'vitest';

// Level ground, but for a ridge that its picture doesn't show.
vi.mock('../../terrain/dessin/sol-dessine', () => ({ hDessineXZ: () => 100 }));
// Undoes the map coordinate: v = 0.7 is z = 1000 m. Past 900 m the two heights differ by 1 m, more
// than the 0.8 m that `marche` allows.
vi.mock('../../terrain/hauteurs/elevation', () => ({
  hU: (_u: number, v: number) => ((v - 0.5) * 5000 > 900 ? 101 : 100),
}));
vi.stubGlobal('navigator', { getGamepads: () => [] });

import { OBSTACLES } from '../../ride/chocs/obstacles';
import type { TracePiste } from '../../terrain/pistes/pistes';
import { pistesPose } from '../../terrain/pistes/pistes-grille';
import { creuxFilet } from '../hors-jeu/filets-deforme';
import { lignesHaiesPosables } from '../hors-jeu/haies-lignes';
import { buildPisteFilets, marcheBordsPistes, type PointBord } from './bords-pistes';
import { construireCanonNeige, reglerCanon } from './canon-neige';
import { reglages, semeCanons } from './canons-poses';
import { quaternionFilet } from './filet';
import { anneauPortees } from './guirlandes';
import { gommee, type ZoneGomme } from './haies';

/** Straight down from x, z, 20 m wide: its outer edges lie 20 m from the axis. */
const droite = (x: number, z: number, l: number, nom = 'a', couleur = 'rouge'): TracePiste =>
  [0, 5, l].map((d, i) => (i ? [x, z + d, 20] : [x, z, 20, { nom, couleur }]));

function marche(pistes: TracePiste[], gomme: ZoneGomme[] = []) {
  const places: PointBord[] = [];
  const bilan = marcheBordsPistes(pistes, { pas: 3, gomme, ecartSol: 0.8 }, (p) => places.push(p));
  return { places, bilan };
}

describe('edges of the pistes', () => {
  // The joint lies at z = 5. The first piece takes 0 and 3, then carries 6 - 5 = 1 m over, so the
  // next place is z = 6 and not 5.
  test('places keep their step across the joints of a trace', () => {
    const { places } = marche([droite(0, 0, 10)]);
    expect(places.filter(({ cote }) => cote === 1).map(({ x, z }) => [x, z])).toEqual([
      [-20, 0],
      [-20, 3],
      [-20, 6],
      [-20, 9],
    ]);
  });

  // Alone, a piste has 100 places on each edge. With axes at 0 and 25, the edge at x = 20 lies on
  // the second piste and the one at x = 5 on the first, so half of the 400 places drop out.
  test('nothing stands on another piste, on erased ground or on a ridge', () => {
    const seule = marche([droite(0, 0, 300)]);
    const { places, bilan } = marche([droite(0, 0, 300), droite(25, 0, 300)]);
    expect(places).toHaveLength(seule.places.length);
    expect(bilan.autreBande).toBe(seule.places.length);
    expect(marche([droite(0, 0, 300)], [[0, 0, 900]]).places).toHaveLength(0);
    expect(marche([droite(0, 1000, 300)]).bilan.relief).toBe(seule.places.length);
  });

  test('the last stroke of the eraser counts', () => {
    const large: ZoneGomme = [0, 0, 100];
    const rend: ZoneGomme = [0, 0, -10];
    // A negative radius gives ground back. At z = 5 the later stroke wins; z = 100 lies just on
    // the rim of the large one, which no longer counts as erased.
    expect([5, 50, 100].map((z) => gommee([large, rend], 0, z))).toEqual([false, true, false]);
    expect(gommee([rend, large], 0, 5)).toBe(true);
  });
});

describe('seeded nets', () => {
  beforeAll(() => pistesPose([droite(0, 0, 300)]));
  beforeEach(() => {
    // Emptied in place, because the nets push into this same array.
    OBSTACLES.length = 0;
  });
  const fichier = (texte: string, status = 200) =>
    vi.stubGlobal('fetch', async () => new Response(texte, { status }));

  // An unreadable file must not pass for an empty list, which would erase nothing and let nets
  // close off every piste.
  test.each([
    ['missing', '', 404],
    ['not JSON', '<html>', 200],
    ['no list', '{}', 200],
    ['a list of something else', '[{"x":1}]', 200],
  ])('an eraser file that is %s leaves the pistes open', async (_nom, texte, status) => {
    vi.spyOn(console, 'warn').mockImplementation(() => {});
    fichier(texte, status);
    await buildPisteFilets();
    expect(OBSTACLES).toHaveLength(0);
  });

  test('rows of nets have no gap, and never punish', async () => {
    // Erases everything, then gives back 30 m around a point of the edge x = -20. One row is left,
    // from about z = 70 to 130; the other edge is 40 m away and stays bare.
    fichier('[[0,0,900],[-20,100,-30]]');
    await buildPisteFilets();
    expect(OBSTACLES.length).toBeGreaterThan(15);
    expect(OBSTACLES.every(({ filet, haie }) => filet && haie)).toBe(true);
    const z = OBSTACLES.map(({ v }) => (v - 0.5) * 5000);
    // Each net stops sleds within 0.55 of a step, so neighbours cover 1.1 steps between them and
    // overlap.
    expect(z[1] - z[0]).toBeLessThan(2 * OBSTACLES[0].rad);
  });

  test('a net follows a slope along its length and stands upright across it', () => {
    const haut = (rotY: number) =>
      new Vector3(0, 1, 0).applyQuaternion(quaternionFilet(rotY, 0.5, 0));
    // At 0 the net runs along x, up the slope of 0.5, so its up vector leans to -0.5 / hypot(1,
    // 0.5), about -0.45. Turned a quarter, it has the slope across it.
    expect(haut(0).x).toBeLessThan(-0.4);
    expect(haut(Math.PI / 2).y).toBeCloseTo(1);
  });

  test('a dent swings back and ends', () => {
    expect(creuxFilet(0.42, 0)).toBeCloseTo(0.42);
    expect(creuxFilet(0.42, 0.16)).toBeLessThan(-0.1);
    expect(creuxFilet(0.42, 1.2)).toBe(0);
  });
});

describe('snow guns', () => {
  const places = (pistes: TracePiste[]) => semeCanons(pistes, (_x, z) => -z);

  // Shortest piste with a gun: 1.5 × 72 = 108 m. Beyond that floor(l / 72) guns, at most 5, stand
  // in the middle of equal shares: 200 m gives two shares of 100.
  test.each([
    [107, []],
    [108, [54]],
    [200, [50, 150]],
    [400, [40, 120, 200, 280, 360]],
  ])('on a piste of %d m they stand at %j', (l, ou) => {
    expect(places([droite(0, 0, l)]).map(({ s }) => s)).toEqual(ou);
  });

  test('spread no more, they stand along the lower part, from the foot up', () => {
    reglages.ENABLE_CANON_ETALE = false;
    onTestFinished(() => void (reglages.ENABLE_CANON_ETALE = true));
    const lieux = (l: number, hauteur: (x: number, z: number) => number) =>
      semeCanons([droite(0, 0, l)], hauteur).map(({ s }) => s);
    // 0.38 × 400 / 72 + 0.5 rounds down to 2 guns, 36 and 108 m from the foot, which is the far
    // end here and the near end when the ground rises.
    expect(lieux(400, (_x, z) => -z)).toEqual([364, 292]);
    expect(lieux(400, (_x, z) => z)).toEqual([36, 108]);
    // 11 stations fit the lower part; the limit for each piste keeps the first 5.
    expect(lieux(2000, (_x, z) => z)).toHaveLength(5);
  });

  test('they stand on one side, never on another piste, and aim across and a little downhill', () => {
    const [canon] = places([droite(0, 0, 200)]);
    expect(canon.x).toBeCloseTo(-25.7);
    expect(Math.sin(canon.rotY)).toBeGreaterThan(0.9);
    expect(Math.cos(canon.rotY)).toBeCloseTo(0.34 / Math.hypot(1, 0.34));
    // The second band spans x = -50 to -10 and swallows both places at -25.7.
    expect(places([droite(0, 0, 200), droite(-30, -50, 400, '', '')])).toHaveLength(0);
  });

  test('raised and turned, the barrel points there', () => {
    const canon = construireCanonNeige({ elevation: 0 });
    const axe = (): Vector3 => canon.getObjectByName('turbine')!.getWorldDirection(new Vector3());
    expect(axe().z).toBeCloseTo(1);
    reglerCanon(canon, { elevation: Math.PI / 6 });
    expect(axe().y).toBeCloseTo(0.5);
    reglerCanon(canon, { azimut: Math.PI / 2 });
    // Only the azimuth is given, so the barrel keeps its 30 degrees: cos 30° along x, sin 30° up.
    expect([axe().x, axe().y]).toEqual([expect.closeTo(0.866, 3), expect.closeTo(0.5)]);
  });
});

test('pennants hang low, but never in a rider’s way', () => {
  // Hooks come out of order around the ring. Spans of 28.28 = 20√2 show that neighbours were
  // joined, as opposite hooks are 40 apart.
  const crochets = [0, 2, 1, 3].map((k) => {
    const a = (k * Math.PI) / 2;
    return new Vector3(20 * Math.cos(a), 5, 20 * Math.sin(a));
  });
  const portees = anneauPortees(crochets, (x) => (x > 0.1 ? 1 : -50));
  for (const p of portees) expect(p.L).toBeCloseTo(28.28, 1);
  const milieux = portees.map((p) => p.getPoint(0.5));
  // A free span sags by 13 % of its length, to about 1.32. Over ground at 1 that is too low, so
  // the middle stays 2.6 above it.
  for (const { x, y } of milieux) expect(y).toBeCloseTo(x > 0 ? 3.6 : 5 - 0.13 * 28.28, 1);
});

test('fences run outside each piste, and never double one another', () => {
  const [a, b] = [droite(0, 0, 300), droite(70, 0, 300)];
  const x = (pistes: TracePiste[]) =>
    lignesHaiesPosables(pistes).map(({ pi, pts }) => [pi, Math.round(pts[0][0])]);
  // Fences stand 4 m beyond the edges at ±20. The second piste would have one at 46 too, but the
  // fence at 24 already parts the two.
  expect(x([a])).toEqual([
    [0, 24],
    [0, -24],
  ]);
  // Between the two runs the fence of the first.
  expect(x([a, b])).toEqual([
    [0, 24],
    [0, -24],
    [1, 94],
  ]);
});
